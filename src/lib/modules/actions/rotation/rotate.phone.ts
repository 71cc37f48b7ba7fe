import { platform } from '#platform';

/** Turns the screen, or says whether it turns with the phone. What is turned stays so. */
export function rotate(type: string | null): void {
  const { rotation } = platform;
  switch (type) {
    case 'enableRotation':
      rotation.release();
      break;
    case 'disableRotation':
      rotation.hold('current');
      break;
    case 'setPortrait':
    case 'setPortraitAndDisable':
      rotation.hold('portrait');
      break;
    case 'setLandscape':
    case 'setLandscapeAndDisable':
      rotation.hold('landscape');
      break;
  }
}
