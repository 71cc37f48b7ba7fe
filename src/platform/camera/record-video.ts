import type { VideoRecording } from '../platform';

/**
 * MP4 first: it says how long it is, so that a player can jump in it, and every phone plays it.
 * The second one is for browsers without the sound format of the first.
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
  // A camera that is pulled out stops the recorder by itself; what it has filmed until then counts.
  const video = new Promise<Blob>((resolve, reject) => {
    recorder.onstop = () => resolve(new Blob(parts, { type: recorder.mimeType }));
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
