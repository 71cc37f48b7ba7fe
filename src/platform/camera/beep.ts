const PITCH_HERTZ = 1800;
const SECONDS = 0.1;

/** The short sound of a scanner that has found something. */
export function beep(): void {
  const audio = new AudioContext();
  const tone = new OscillatorNode(audio, { type: 'square', frequency: PITCH_HERTZ });
  tone.connect(new GainNode(audio, { gain: 0.05 })).connect(audio.destination);
  tone.onended = () => void audio.close();
  tone.start();
  tone.stop(audio.currentTime + SECONDS);
}
