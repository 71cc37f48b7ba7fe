import { KEPT_PAGE } from './kept-page';

/** TypeScript does not know yet what some browsers offer. */
interface InstallEvent extends Event {
  addRoutes(rule: object): Promise<void>;
  waitUntil(work: Promise<void>): void;
}

// The browser follows the rule by itself, without starting this worker. Where it knows no rules, nothing is installed.
addEventListener('install', (event) => {
  const installation = event as InstallEvent;
  const rule = { condition: { requestMode: 'navigate' }, source: { cacheName: KEPT_PAGE } };
  installation.waitUntil((async () => installation.addRoutes(rule))());
});
