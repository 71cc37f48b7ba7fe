import { platform } from '#platform';

/** Holds the language in which the application began last, where the device speaks another one. */
const SETTING = 'app_first_language';

/** The language that the user will probably read once the application has begun. */
export function getStartLanguage(): string {
  return platform.settings.get(SETTING) || getDeviceLanguage();
}

/** Notes for the next start in which language this one began. */
export function noteStartLanguage(language: string): void {
  platform.settings.set(SETTING, language === getDeviceLanguage() ? '' : language);
}

export function getDeviceLanguage(): string {
  return platform.device.language().split('-')[0];
}
