export interface Point {
  x: number;
  y: number;
}

export interface Area extends Point {
  width: number;
  height: number;
}

/** One change of a photo. It draws on the given canvas, or answers another one. */
export type PhotoEdit = (canvas: HTMLCanvasElement) => HTMLCanvasElement;

/** The photo with all its changes. Whoever undoes one leaves it out and begins anew. */
export function applyEdits(photo: ImageBitmap, edits: PhotoEdit[]): HTMLCanvasElement {
  const canvas = createCanvas(photo.width, photo.height);
  getContext(canvas).drawImage(photo, 0, 0);
  return edits.reduce((edited, edit) => edit(edited), canvas);
}

export function drawLine([start, ...points]: Point[], colour: string): PhotoEdit {
  return (canvas) => {
    const context = getContext(canvas);
    context.lineWidth = getMarkSize(canvas) / 6;
    context.lineCap = 'round';
    context.lineJoin = 'round';
    context.strokeStyle = colour;
    context.beginPath();
    context.moveTo(start.x, start.y);
    // A tap without a move leaves a dot.
    context.lineTo(start.x, start.y);
    points.forEach(({ x, y }) => context.lineTo(x, y));
    context.stroke();
    return canvas;
  };
}

/** Writes a text that begins at the point. */
export function write(text: string, { x, y }: Point, colour: string): PhotoEdit {
  return (canvas) => {
    const context = getContext(canvas);
    const size = getMarkSize(canvas);
    context.font = `bold ${size}px system-ui, sans-serif`;
    context.textBaseline = 'middle';
    context.lineJoin = 'round';
    context.lineWidth = size / 6;
    // An edge keeps the text readable on any ground.
    context.strokeStyle = colour === 'white' ? 'black' : 'white';
    context.strokeText(text, x, y);
    context.fillStyle = colour;
    context.fillText(text, x, y);
    return canvas;
  };
}

export function crop({ x, y, width, height }: Area): PhotoEdit {
  return (canvas) => {
    const part = createCanvas(Math.round(width), Math.round(height));
    getContext(part).drawImage(canvas, -x, -y);
    return part;
  };
}

/** Darkens all but the area. */
export function shadeAround({ x, y, width, height }: Area): PhotoEdit {
  return (canvas) => {
    const context = getContext(canvas);
    context.beginPath();
    context.rect(0, 0, canvas.width, canvas.height);
    context.rect(x, y, width, height);
    context.fillStyle = 'rgb(0 0 0 / 60%)';
    context.fill('evenodd');
    return canvas;
  };
}

/** Turns the photo a quarter to the right. */
export const turn: PhotoEdit = (canvas) => {
  const turned = createCanvas(canvas.height, canvas.width);
  const context = getContext(turned);
  context.translate(turned.width, 0);
  context.rotate(Math.PI / 2);
  context.drawImage(canvas, 0, 0);
  return turned;
};

/** The part of a photo between two corners, whichever they are. */
export function getArea(one: Point, other: Point, canvas: HTMLCanvasElement): Area {
  const [left, right] = [one.x, other.x].sort((a, b) => a - b);
  const [top, bottom] = [one.y, other.y].sort((a, b) => a - b);
  const x = Math.max(0, left);
  const y = Math.max(0, top);
  return {
    x,
    y,
    width: Math.min(canvas.width, right) - x,
    height: Math.min(canvas.height, bottom) - y,
  };
}

/** Marks are as large on every photo, whatever its resolution. */
function getMarkSize({ width, height }: HTMLCanvasElement): number {
  return Math.max(width, height) / 20;
}

function createCanvas(width: number, height: number): HTMLCanvasElement {
  return Object.assign(document.createElement('canvas'), { width, height });
}

function getContext(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const context = canvas.getContext('2d');
  if (!context) {
    throw new Error('The photo cannot be drawn');
  }
  return context;
}
