import { BaseAsr, type AsrOptions, type AsrType } from './BaseAsr'
import { AliyunAsr } from './provider/AliyunAsr'
import { AliyunShortAsr } from './provider/AliyunShortAsr'

/** Holds the place of a service that is not spoken to yet. */
class TengyunAsr extends BaseAsr {
  readonly name = 'TengxunAsr'
}

interface Providers {
  AliyunAsr: AliyunAsr
  AliyunShortAsr: AliyunShortAsr
}
const makers: Partial<Record<AsrType, new (options: AsrOptions) => BaseAsr>> = {
  AliyunAsr,
  AliyunShortAsr,
  TengyunAsr,
  XunfeiAsr: BaseAsr,
  BaiduAsr: BaseAsr,
}
const made = new Map<AsrType, BaseAsr>()

/** The app's one provider of a type; only the first caller's options count. */
export function createAsr<T extends AsrType>(
  options: AsrOptions & { type: T },
): T extends keyof Providers ? Providers[T] : BaseAsr {
  const { type } = options
  const Maker = makers[type]
  if (!Maker) throw new Error(`不支持的ASR类型: ${type}`)
  const provider = made.get(type) ?? new Maker(options)
  made.set(type, provider)
  return provider as T extends keyof Providers ? Providers[T] : BaseAsr
}
