/*
 * Makes the supplier's statement and its export from the shared statement code.
 */
import { statementActions } from '../../documents/money/statementActions.ts'

export const { getBillReportData, exportBillReportData } = statementActions('supplier')
