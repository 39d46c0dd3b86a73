/*
 * Backs up the folder in `DATA_DIR`, or else `data`, to the directory given as first argument. A
 * `StartFault` ends with its message and exit code 1, while other errors keep their stack.
 */
import { backup } from '../backend/database/backup.ts'
import { StartFault } from '../backend/database/index.ts'

const [target] = process.argv.slice(2)
const folder = process.env.DATA_DIR || 'data'
try {
  if (!target) throw new StartFault('请写明备份目录：npm run backup 目录')
  backup(folder, target)
  console.info(`已备份到 ${target}`)
} catch (error) {
  if (!(error instanceof StartFault)) throw error
  console.error(error.message)
  process.exit(1)
}
