/*
 * Runs the debug package's camera through a taken, a cancelled and a refused picture, comparing
 * the logged steps and the outcome.
 */
import { press, useCaptures } from '#lib/actions/capture/testing/use-captures';
import { CameraImport } from './camera-import.phone';

const phone = useCaptures();
const REFUSED = 'Error: Application does not have permissions to use Camera';
/**
 * These come before the capture is awaited, hence they are the same in all three cases.
 */
const OPENED = ['hello from plugin2 !', 'A1', 'B1', 'B2'];

it.each([
  { end: 'is taken', button: '.camera-shutter', handled: ['C1', 'C8'], outcome: 'image/jpeg' },
  { end: 'is given up', handled: [], outcome: 'Error: cancelled' },
  {
    end: 'is refused',
    problem: 'NotAllowedError',
    handled: [`ERROR2${REFUSED}`],
    outcome: REFUSED,
  },
])('a picture that $end tells of each step when it happens', async (example) => {
  const { problem = '', button = '.camera-close', handled, outcome } = example;
  phone.camera.problem = problem;
  const steps: string[] = [];
  const told = CameraImport.camera.logger.subscribe((step) => steps.push(step));
  // String turns a rejection into text, so one comparison serves success and failure.
  const ended = CameraImport.camera.takePicture().then((file) => file.type, String);
  // A refused camera does not open, so the problem itself ends the wait.
  await vi.waitFor(() => expect(phone.camera.isOpen || problem).toBeTruthy());
  expect(steps).toEqual(OPENED);
  await press(button);
  expect(await ended).toBe(outcome);
  expect(steps).toEqual([...OPENED, ...handled]);
  told.unsubscribe();
});
