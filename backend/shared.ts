/** The one door to `src/`: calculations and tables that phone and backend share. */
export { constant } from '../src/common/constant.ts'
export { pageThemes } from '../src/common/pageSettings/index.ts'
export { PermissionCatalog, UnlistedPermissions, type PermissionCode } from '../src/common/permissions.ts'
export { routes } from '../src/common/routes.ts'
export { tableColumnPresets } from '../src/common/tableColumns.ts'
export { TRANSIENT_WORDS } from '../src/common/http/transient.ts'
export { masked } from '../src/common/log.ts'
export { isMobile, mobileOf, passwordFault, usernameFault } from '../src/common/credentials.ts'
export {
  keptCombinations,
  PRICE_FIELDS,
  scalePrice,
  summarizeSkus,
  validatForm,
} from '../src/common/goodsUtils/index.ts'
export type { CategoryPrices, Goods, GoodsData, GoodsSku } from '../src/records/goods.ts'
