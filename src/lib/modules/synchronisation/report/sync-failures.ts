import { BehaviorSubject } from 'rxjs';

/** What went wrong in the latest synchronisation, for whoever makes the configuration. Empty when nothing did. */
export const syncFailures = new BehaviorSubject('');
