import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import type { SavedState } from './loading-settings';

/** A secret of the saved state: the members that lead to it, and the name that makes it one. */
export interface HiddenValue {
  path: string[];
  name: string;
  value: unknown;
}

type Container = Record<string, unknown>;

/** Parts the state into what may lie open in the settings, and the secrets in it. */
export function hideSecrets(state: SavedState): { open: SavedState; hidden: HiddenValue[] } {
  const open = JSON.parse(JSON.stringify(state)) as SavedState;
  const hidden: HiddenValue[] = [];
  const hideIn = (container: Container, containerPath: string[], containerName: string) => {
    for (const [key, value] of Object.entries(container)) {
      const path = [...containerPath, key];
      const name = Array.isArray(container) ? containerName : withoutProject(key, state);
      if (typeof value === 'object' && value !== null) {
        hideIn(value as Container, path, name);
      } else if (TypedSecrets.isSecret(name, value)) {
        hidden.push({ path, name, value });
        container[key] = null;
      }
    }
  };
  hideIn(open as unknown as Container, [], '');
  return { open, hidden };
}

/** Puts the secrets back where they were. They stay secrets when the state is saved again. */
export function restoreSecrets(state: SavedState, hidden: readonly HiddenValue[]): void {
  for (const { path, name, value } of hidden) {
    const container = path
      .slice(0, -1)
      .reduce<unknown>((parent, key) => (parent as Container | null)?.[key], state);
    if (container) {
      (container as Container)[path[path.length - 1]] = value;
      TypedSecrets.add(name, value);
    }
  }
}

/** The store puts the code of the project before the name of each entry. */
function withoutProject(key: string, { projectCode }: SavedState): string {
  const prefix = `${projectCode}_`;
  return key.startsWith(prefix) ? key.slice(prefix.length) : key;
}
