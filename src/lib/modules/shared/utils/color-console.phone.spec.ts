// Loads the module twice over a mocked `console.warn`: the `logColor` that the first load leaves
// on the console keeps the second from wrapping `warn` again.
it('puts the level before each line, once after a restart too', async () => {
  const original = { ...console };
  const print = (console.warn = vi.fn());
  await import('./color-console.phone');
  vi.resetModules();
  await import('./color-console.phone');
  console.warn('battery low', 4);
  Object.assign(console, original);
  expect(print.mock.calls).toEqual([['\x1b[30m\x1b[35m', 'WARN', '\x1b[0m', 'battery low', 4]]);
});
