import { defineConfig, mergeConfig } from 'vitest/config'
import app from './vite.config.ts'

export default mergeConfig(
  app,
  defineConfig({
    test: {
      include: ['{src,backend,build}/**/*.test.ts'],
      // The shop's clock: else "today" covers two of the backend's days.
      env: { TZ: 'Asia/Shanghai' },
      restoreMocks: true,
      // Passwords are hashed slowly on purpose, and a busy machine takes several times as long.
      testTimeout: 90_000,
      hookTimeout: 90_000,
    },
  }),
)
