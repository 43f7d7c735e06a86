export type LogLevel = 'debug' | 'warn' | 'warning' | 'error'

/** Developer output; silent unless `debug` is on. */
export function log(_message: unknown, _caller?: string, _level?: LogLevel): void {}

/** Reports a failure: to the console in debug builds, else to the crash reporter, without anything secret. */
export function logError(_error: unknown, _tag?: string): void {}

/** Usage analytics; only while the environment is "prod". */
export function logEvent(_event: string, _screen: string | null, _params: Record<string, unknown>): void {}

export function overrideConsoleLog(): void {}
