/*
 * Checks that the first request takes an early answer only if its address matches and it arrives,
 * and that later requests always ask anew.
 */
import { firstValueFrom, of } from 'rxjs';
import type { EnvironmentFile } from '#lib/shared/environment/installation';
import { useEarlyInfo } from './use-early-answers';

const early = { projectCode: 'early', tag: 'PROD', configCommitId: 'c1' };
const asked = { projectCode: 'asked', tag: 'PROD', configCommitId: 'c2' };

it.each([
  { case: 'the same question', answer: () => Promise.resolve(early), taken: early },
  { case: 'another question', url: 'other', answer: () => Promise.resolve(early), taken: asked },
  { case: 'a lost answer', answer: () => Promise.reject(new Error('lost')), taken: asked },
])('asks only what was not answered early: $case', async ({ url = 'info', answer, taken }) => {
  const environment = Promise.resolve({} as EnvironmentFile);
  // The answer is made only here, so that the rejected promise does not exist before something can
  // handle it.
  globalThis.earlyAnswers = { environment, info: { url, answer: answer() } };
  expect(await firstValueFrom(useEarlyInfo('info', of(asked)))).toBe(taken);
  // Later on the answer is old.
  expect(await firstValueFrom(useEarlyInfo('info', of(asked)))).toBe(asked);
  // The second request leaves no note, so the commit is still that of the first: c1 for the same
  // question, although c2 came last.
  expect(JSON.parse(localStorage.getItem('app_first_request') ?? '')).toEqual({
    url: 'info',
    commitId: taken.configCommitId,
  });
});
