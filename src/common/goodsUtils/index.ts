export * from './check'
export * from './prepare'
export * from './prices'
export * from './skus'
