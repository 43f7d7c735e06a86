/** The deployment's settings, chosen at build time (see vite.config.ts). */
declare module 'virtual:settings' {
  const settings: import('./deployment').DeploymentSettings
  export default settings
}
