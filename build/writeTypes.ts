/*
 * Runs the component type writer once, as soon as it is loaded.
 */
import { writeComponentTypes } from './componentTypes.ts'

writeComponentTypes()
