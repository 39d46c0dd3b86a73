export * from './check'
export * from './form'
export * from './prices'
export * from './skus'
