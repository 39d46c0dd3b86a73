/** What phone and backend share; `rowCalc`, which asks the backend, stands beside it. */
export { calculateRow } from './calculateRow'
export { ColumnCalcOrder, type CalcOrder } from './columnCalcOrder'
export { FormulaEvaluator } from './formulaEvaluator'
export { FormulaFunctions } from './formulaFunctions'
export { FormulaScript } from './formulaScript'
export { rowFunctions, type GoodsRow, type RowFunction } from './rowFunctions'
export { FormulaError } from './values'
