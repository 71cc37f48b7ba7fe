// Makes the certificate with which `npm start` speaks https to phones, for all addresses of this machine.
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { hostname, networkInterfaces, tmpdir } from 'node:os';
import { join } from 'node:path';

const root = join(import.meta.dirname, '..');
const file = '.run/phone.pem';
/**
 * The commands run in here, so the signing key is at no time in the project folder.
 */
const work = mkdtempSync(join(tmpdir(), 'certificate-'));

/**
 * Nothing is filtered out, so loopback addresses get an IP entry too.
 */
const addresses = Object.values(networkInterfaces()).flatMap((each) => each ?? []);
const names = ['localhost', hostname(), `${hostname()}.local`].map((name) => `DNS:${name}`);
const all = [...names, ...addresses.map(({ address }) => `IP:${address}`)].join(',');
const settings = `[req]
distinguished_name = name
prompt = no
[name]
CN = Application player on ${hostname()}
[authority]
basicConstraints = critical, CA:TRUE, pathlen:0
keyUsage = critical, keyCertSign
[server]
subjectAltName = ${all}
extendedKeyUsage = serverAuth
`;

/** Each word is one argument. */
function openssl(command: string): void {
  // No argument can hold a space, quoted or not, so the common name with its spaces has to come
  // from the settings file. The error stream is piped, so that a failure carries what openssl
  // said.
  execFileSync('openssl', command.split(' '), { cwd: work, stdio: ['ignore', 'ignore', 'pipe'] });
}

try {
  writeFileSync(join(work, 'settings'), settings);
  // A phone trusts whoever signs, so the key that signs is thrown away afterwards.
  openssl(
    'req -config settings -extensions authority -x509 -newkey rsa:2048 -nodes -days 365 -keyout authority.key -out authority.crt',
  );
  openssl(
    'req -config settings -subj /CN=localhost -newkey rsa:2048 -nodes -keyout server.key -out server.csr',
  );
  // The alternative names come from the server section here; the request made before names only
  // localhost.
  openssl(
    'x509 -req -in server.csr -CA authority.crt -CAkey authority.key -CAcreateserial -days 365 -extfile settings -extensions server -out server.crt',
  );
  // The server's certificate has to come before the one that signed it, as TLS sends the chain in
  // this order.
  const parts = ['server.key', 'server.crt', 'authority.crt'];
  mkdirSync(join(root, '.run'), { recursive: true });
  writeFileSync(
    join(root, file),
    parts.map((part) => readFileSync(join(work, part), 'utf8')).join(''),
    { mode: 0o600 },
  );
} finally {
  // Runs after a failed step too, so the signing key goes either way.
  rmSync(work, { recursive: true });
}
console.log(
  `${file} is made, for a year. Start with it: HOST=0.0.0.0 CERTIFICATE=${file} npm start`,
);
