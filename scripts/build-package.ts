// Builds the player library as a code package, and publishes it on the local configuration server.
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { CodeVersions } from '../peers/configuration/code-versions.ts';
import { openDatabase } from '../peers/database.ts';
import { packLibrary } from './pack-library.ts';
import { readPackageKey } from './package-key.ts';

// A build that fails throws here, so nothing is packed or published from it.
execFileSync('ng', ['build', 'phone', '--configuration', 'package'], { stdio: 'inherit' });
/**
 * The first 19 signs of the ISO form end with the seconds, which drops the fraction and the Z; the
 * time is still UTC.
 */
const builtAt = new Date().toISOString().slice(0, 19).replace('T', ' ');
const { publicKey, privateKey } = readPackageKey();
const { versionId, text } = await packLibrary(builtAt, privateKey);

const database = openDatabase(join(import.meta.dirname, '../.run/peers.sqlite'));
// The build time serves both as version and as name; the id comes from packing.
new CodeVersions(database).publish({ id: versionId, version: builtAt, name: builtAt }, text);
database.close();
console.log(`
Published ${versionId}. Phones fetch it if the environment.json of their site has

  "defaultLoadingCodeMode": "webLoading",

and in "installation", unless npm start serves it:

  "packageKey": "${publicKey}",`);
