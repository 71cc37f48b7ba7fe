type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Longer pauses part what is typed, in milliseconds. */
const PAUSE = 100;
/** Nobody types several keys as fast as this on average. */
const SCANNER_GAP = 35;
const SHORTEST_CODE = 4;

/**
 * A hand scanner types a code and Enter. Its next code takes the place of that one, unless somebody has
 * typed there meanwhile.
 */
export function followScanner(field: TextField): void {
  let code = '';
  let start = 0;
  let lastKey = -Infinity;
  let textBefore = '';
  let lastScan: { textBefore: string; text: string } | undefined;

  field.addEventListener('keydown', (event) => {
    const { key, repeat, timeStamp } = event as KeyboardEvent;
    if (repeat || timeStamp - lastKey > PAUSE) {
      code = '';
      start = timeStamp;
      textBefore = field.value;
    }
    lastKey = timeStamp;
    if (key !== 'Enter') {
      code += key.length === 1 ? key : '';
      return;
    }
    lastKey = -Infinity;
    if (code.length >= SHORTEST_CODE && timeStamp - start <= code.length * SCANNER_GAP) {
      if (textBefore === lastScan?.text) {
        ({ textBefore } = lastScan);
        field.value = textBefore + code;
        field.dispatchEvent(new Event('input'));
      }
      lastScan = { textBefore, text: field.value };
    }
  });
}
