// The simulated browser of the unit tests has no object database of its own.
import 'fake-indexeddb/auto';

// Nor does it say that its pages may keep data.
globalThis.isSecureContext ??= true;
