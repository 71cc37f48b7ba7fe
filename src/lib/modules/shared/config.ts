/** The platform that the library runs on, and the prefix of its routes. */
export class Config {
  static readonly PLATFORMS = { WEB: 'web', MOBILE_NATIVE: 'mobile_native' } as const;
  static readonly PATH_PREFIX = 'main/';

  /** The root module sets it while its code is loaded, before any service exists. */
  static PLATFORM_TARGET: 'web' | 'mobile_native' = Config.PLATFORMS.WEB;

  static get IS_WEB(): boolean {
    return this.PLATFORM_TARGET === this.PLATFORMS.WEB;
  }

  static get IS_MOBILE_NATIVE(): boolean {
    return this.PLATFORM_TARGET === this.PLATFORMS.MOBILE_NATIVE;
  }
}
