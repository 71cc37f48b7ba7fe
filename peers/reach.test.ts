/*
 * Checks how readReach turns settings into a host, an address, origins and the isOpen flag. Plain
 * objects take the place of the process environment, so the tests leave that alone.
 */
import { expect, it } from 'vitest';
import { readReach } from './reach.ts';

it.each([
  { settings: {}, isOpen: false },
  { settings: { ORIGINS: 'http://localhost:8080/' }, isOpen: false },
  { settings: { HOST: '0.0.0.0' }, isOpen: true },
  { settings: { HOST: '127.0.0.1', ORIGINS: 'https://player.example' }, isOpen: true },
  { settings: { ADDRESS: 'https://config.example' }, isOpen: true },
])('knows whether others reach the servers: $settings', ({ settings, isOpen }) => {
  expect(readReach(settings).isOpen).toBe(isOpen);
});

it('takes addresses as a browser shows them', () => {
  const ORIGINS = 'https://Player.example/main/dynamic-page/home?a=1, https://phone.example:443/ ';
  expect(readReach({ ORIGINS, ADDRESS: 'https://config.example/' })).toMatchObject({
    address: 'https://config.example',
    origins: ['https://player.example', 'https://phone.example'],
  });
});

it.each(['player.example', 'player.example:443', 'https://'])(
  'says what is wrong with %s',
  (each) => {
    expect(() => readReach({ ORIGINS: each })).toThrow(`ORIGINS: "${each}" is no address`);
  },
);
