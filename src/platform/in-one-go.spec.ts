/*
 * Checks which items share a go, and that one failing item doesn't spoil the others.
 */
import { inOneGo } from './in-one-go';

it('does together what has come meanwhile, and by itself what would fail with the others', async () => {
  const gos: string[] = [];
  const store = inOneGo(async (names: string[]) => {
    gos.push(names.join());
    // Keeps each go open for a while, as a disk would.
    await new Promise((resolve) => setTimeout(resolve));
    if (names.includes('twice')) {
      throw new Error(names.join());
    }
    return names.map((name) => name.toUpperCase());
  });
  const outcomes = await Promise.allSettled(['a', 'b', 'twice', 'c'].map(store));
  expect(
    outcomes.map((outcome) => ('value' in outcome ? outcome.value : String(outcome.reason))),
  ).toEqual(['A', 'B', 'Error: twice', 'C']);
  // 'a' starts alone and the next three wait for it. Their joint go fails, so each is repeated
  // singly.
  expect(gos).toEqual(['a', 'b,twice,c', 'b', 'twice', 'c']);
  await Promise.all(['d', 'e', 'f'].map(store));
  expect(gos.slice(-2)).toEqual(['d', 'e,f']);
});
