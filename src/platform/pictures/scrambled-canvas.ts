const COLOUR = [200, 100, 50, 255];
/** Some browsers change points by so little that nobody sees it. */
const TOLERANCE = 8;

let answer: boolean | undefined;

/** Whether the browser gives back noise in place of what was drawn, lest it be told from others. */
export function isCanvasScrambled(): boolean {
  return (answer ??= !givesBackColour());
}

function givesBackColour(): boolean {
  const context = new OffscreenCanvas(4, 4).getContext('2d');
  if (!context) {
    return true;
  }
  context.fillStyle = `rgb(${COLOUR.slice(0, 3).join()})`;
  context.fillRect(0, 0, 4, 4);
  const { data } = context.getImageData(0, 0, 4, 4);
  return data.every((value, index) => Math.abs(value - COLOUR[index % 4]) <= TOLERANCE);
}
