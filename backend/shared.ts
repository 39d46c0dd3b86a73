/** The one door to `src/`: calculations and tables that phone and backend share. */
export { config } from '../src/common/config.ts'
export { constant } from '../src/common/constant.ts'
export { pageThemes } from '../src/common/pageSettings/index.ts'
export { PermissionCatalog, UnlistedPermissions, type PermissionCode } from '../src/common/permissions.ts'
export { ADMINISTRATOR, giveWork, purchaseMoney, readsStockOrders } from '../src/common/rights.ts'
export { routes } from '../src/common/routes.ts'
export { cloudPrinterOf, cloudPrinters, cloudPrinterTypes, type CloudPrinterType } from '../src/common/printers.ts'
export { tableColumnPresets, type TableColumn } from '../src/common/tableColumns.ts'
export { TRANSIENT_WORDS } from '../src/common/http/transient.ts'
export { isSerial } from '../src/common/traces.ts'
export { masked } from '../src/common/log.ts'
export { earthDistance, isTooFar } from '../src/common/distance.ts'
export { emptyStore } from '../src/common/emptyStore.ts'
export { isMobile, mobileOf, passwordFault, phoneDigitsOf, usernameFault } from '../src/common/credentials.ts'
export {
  addedSpecs,
  boughtAt,
  keptCombinations,
  PRICE_FIELDS,
  scalePrice,
  specCombinations,
  summarizeSkus,
  validatForm,
  baseRowOf,
} from '../src/common/goodsUtils/index.ts'
export { cent2yuan, mapMoneyFields, yuan2cent } from '../src/common/money.ts'
export { cartLine, changesOf } from '../src/common/cartLine.ts'
export { shopFault } from '../src/common/shopForm.ts'
export { sumOf } from '../src/common/shopPrices.ts'
export { isAlike, secrecyNumbers } from '../src/common/text.ts'
export { entryOf } from '../src/common/entryOf.ts'
export { groupBy } from '../src/common/groupBy.ts'
export { formatDate, groupingOf } from '../src/common/dates.ts'
export { BID_PRICES, hiddenPrices, priceFields, tellingFields, withFormula } from '../src/common/orders/columns.ts'
export { expressCompanies } from '../src/common/orders/couriers.ts'
export { discountRate } from '../src/common/orders/grades.ts'
export { isTradeKind, tradeKinds, trades, type Trade } from '../src/common/orders/kinds.ts'
export { lineFields } from '../src/common/orders/lineFields.ts'
export { allocate } from '../src/common/orders/settle.ts'
export { allows, type RuleUser, type TradeAction } from '../src/common/orders/rules.ts'
export { sharedBook } from '../src/common/orders/stocktaking.ts'
export { calculateRow, FormulaError } from '../src/common/rows/index.ts'
export { encode } from '../src/paper/gb18030.ts'
export { feeTotal, ordersTotals, wholeCents, wholeYuan } from '../src/common/orders/totals.ts'
export { isTooLong, onPaper } from '../src/paper/limits.ts'
export { PrinterTemplate } from '../src/paper/template.ts'
export { TEMPLATE_CATALOGUES } from '../src/paper/templates/catalogues.ts'
export type { PictureReader } from '../src/paper/raster.ts'
export { PainterTemplate } from '../src/paper/board/panel.ts'
export { PAINTER_TEMPLATES, chosenTemplate } from '../src/paper/board/index.ts'
export { pickCss } from '../src/paper/board/nodes.ts'
export { sheetPages, SHEETS } from '../src/paper/sheets/index.ts'
export { familiesOf, layBoard, scaleOf } from '../src/paper/board/layout.ts'
export { unbroken } from '../src/paper/words.ts'
export type { PainterBoard, PainterNode, PainterTemplateEntry, PanelOptions } from '../src/records/board.ts'
export type { CommandData, PrintData, PrintPanel, RenderData } from '../src/records/print.ts'
export type { OrderedGoods } from '../src/records/assistant.ts'
export type { CourierTrace, Delivery } from '../src/records/deliver.ts'
export type { Orders, OrdersData, OrdersFee, OrdersLine, OrdersParty, TradeKind } from '../src/records/orders.ts'
export type { CategoryPrices, Cents, Goods, GoodsData, GoodsSku } from '../src/records/goods.ts'
export type { GoodsStock, SkuStock, StockStats, UnitStockStats, WarehouseStock } from '../src/records/stockGoods.ts'
export type {
  CartLine,
  DeliverType,
  ShopConfig,
  ShopGoods,
  ShopOrders,
  ShopSku,
  ShopStyles,
} from '../src/records/shop.ts'
export type { StockOrders, StockOrdersLine } from '../src/records/stock.ts'
