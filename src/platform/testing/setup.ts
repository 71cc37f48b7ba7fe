// The simulated browser of the unit tests has no object database of its own.
import 'fake-indexeddb/auto';
