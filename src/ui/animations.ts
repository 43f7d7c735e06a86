/** Everything that moves: each call resolves when its movement has ended. */
export * from './movement/bars'
export * from './movement/direction'
export * from './movement/header_tool'
export * from './movement/modals'
export * from './movement/overlays'
export * from './movement/screen_change'
export * from './movement/slide'
