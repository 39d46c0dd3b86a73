/**
 * What all pages of a shop are made of. Taken from here it travels as one file: over a slow line each further one costs a
 * way there and back.
 */
export { default as AuxDistanceTag } from './aux-distance-tag.vue'
export { default as GoodsPicture } from '@/components/goods/aux-goods-picture/aux-goods-picture.vue'
export { default as AuxGoodsRow } from '@/components/goods/aux-goods-row/aux-goods-row.vue'
export { default as PlaceCard } from './place-card.vue'
export { default as ShopPage } from './shop-page.vue'
export { default as ShopTabar } from './shop-tabar.vue'
export { default as SwiperBoxView } from './swiper-box-view.vue'
export * from './shopPageMixin'
export { BANNERS, shopStore } from './shopStore'
