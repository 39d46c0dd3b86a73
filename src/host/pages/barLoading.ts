import { ref } from 'vue'

/** The loading mark in the bar of the page on top. */
export const barLoading = ref(false)
