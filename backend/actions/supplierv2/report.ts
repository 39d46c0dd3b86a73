import { statementActions } from '../../documents/statementActions.ts'

export const { getBillReportData, exportBillReportData } = statementActions('supplier')
