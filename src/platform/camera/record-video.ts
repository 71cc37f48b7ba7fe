import mendDuration from 'fix-webm-duration';
import type { VideoRecording } from '../platform';

/**
 * MP4 first: it says how long it is, so that a player can jump in it, and every phone plays it. The second
 * one is for browsers without the sound format of the first. What only some write into WebM is added here.
 */
const TYPES = [
  'video/mp4;codecs="avc1.42E01F,mp4a.40.2"',
  'video/mp4;codecs="avc1.42E01F,opus"',
  'video/mp4',
  'video/webm',
];
const BITS_PER_SECOND = 2_500_000;

export function recordVideo(stream: MediaStream): VideoRecording {
  const recorder = new MediaRecorder(stream, {
    mimeType: TYPES.find((type) => MediaRecorder.isTypeSupported(type)),
    videoBitsPerSecond: BITS_PER_SECOND,
  });
  const parts: Blob[] = [];
  recorder.ondataavailable = ({ data }) => parts.push(data);
  let start = 0;
  recorder.onstart = () => (start = performance.now());
  // A camera that is pulled out stops the recorder by itself; what it has filmed until then counts.
  const video = new Promise<Blob>((resolve, reject) => {
    recorder.onstop = () => {
      const file = new Blob(parts, { type: recorder.mimeType });
      if (file.size === 0) {
        reject(new DOMException('Nothing was recorded', 'DataError'));
        return;
      }
      const isWebm = recorder.mimeType.startsWith('video/webm');
      resolve(isWebm ? mendDuration(file, performance.now() - start, { logger: false }) : file);
    };
    recorder.onerror = (event) => reject((event as ErrorEvent).error);
  });
  recorder.start();
  return {
    stop() {
      if (recorder.state !== 'inactive') {
        recorder.stop();
      }
      return video;
    },
  };
}
