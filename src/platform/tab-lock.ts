import { showNotice } from './notice';

const PATIENCE_MILLISECONDS = 500;
const TEXTS: Record<string, string> = {
  en: 'This application is already open in another tab. Close that tab to go on here.',
  fr: 'Cette application est déjà ouverte dans un autre onglet. Fermez cet onglet pour continuer ici.',
};

/** Gives a lock back, and answers when it is free. */
export type Unlock = () => Promise<void>;

/** Answers once no other tab holds the lock; tells the user meanwhile. */
export async function lockForTab(name: string): Promise<Unlock> {
  let hideNotice = () => {};
  let isWaiting = true;
  const patience = setTimeout(async () => {
    // A busy device may take as long to give a lock that is free.
    const { pending } = await navigator.locks.query();
    if (isWaiting && pending?.some((lock) => lock.name === name)) {
      const [language] = navigator.language.split('-');
      hideNotice = showNotice(TEXTS[language] ?? TEXTS.en);
    }
  }, PATIENCE_MILLISECONDS);
  try {
    return (await hold(name, {})) ?? (async () => {});
  } finally {
    isWaiting = false;
    clearTimeout(patience);
    hideNotice();
  }
}

/** Answers null while another tab holds the lock. */
export function tryLockForTab(name: string): Promise<Unlock | null> {
  return hold(name, { ifAvailable: true });
}

function hold(name: string, options: LockOptions): Promise<Unlock | null> {
  return new Promise((resolve, reject) => {
    const released: Promise<void> = navigator.locks.request(name, options, (lock) => {
      if (!lock) {
        resolve(null);
        return undefined;
      }
      return new Promise<void>((release) =>
        resolve(() => {
          release();
          return released;
        }),
      );
    });
    released.catch(reject);
  });
}
