export * from './boxes'
export * from './lay-out'
