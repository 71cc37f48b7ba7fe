import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';

const given = new Set<string>();

/**
 * Tells whoever makes the configuration, once, about a fault in it that its users can't mend. While it is
 * being tried out, its server hears of it too: nobody looks at the console of a phone.
 */
export function warnDesigner(message: string): void {
  if (given.has(message)) {
    return;
  }
  given.add(message);
  console.warn(message);
  const server = EnvironmentLoader.getConfigUrl();
  if (server && !EnvironmentLoader.env.production) {
    const code = StaticConfig.configCode;
    const body = JSON.stringify({ logs: [{ code, type: 'Configuration', message }] });
    const headers = { 'content-type': 'application/json' };
    fetch(`${server}/log/save-from-device`, { method: 'POST', headers, body }).catch(() => null);
  }
}
