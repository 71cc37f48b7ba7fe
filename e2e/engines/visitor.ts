import { expect } from '@playwright/test';

/** One step of a pointer or a keyboard, as every driver of browsers takes it. */
export type Step = Record<string, unknown>;

/** A browser that its own driver starts and steers. */
export interface Engine {
  open(address: string): Promise<void>;
  /** Runs an expression in the page, waits for its promise, and answers its value. */
  evaluate(expression: string): Promise<unknown>;
  perform(device: 'pointer' | 'key', steps: Step[]): Promise<void>;
  close(): Promise<void>;
}

interface Place {
  x: number;
  y: number;
}

/** What a user does and sees in a page, in whichever browser. */
export class Visitor {
  private readonly engine: Engine;

  constructor(engine: Engine) {
    this.engine = engine;
  }

  open(address: string): Promise<void> {
    return this.engine.open(address);
  }

  evaluate(expression: string): Promise<unknown> {
    return this.engine.evaluate(expression);
  }

  close(): Promise<void> {
    return this.engine.close();
  }

  /** Waits until something with this text or this name can be pressed, and presses it with a button of the mouse. */
  async press(name: string, button = 0): Promise<void> {
    const { x, y } = await this.waitFor(name);
    await this.engine.perform('pointer', [
      // A second press at once would be taken for half of a double one.
      { type: 'pause', duration: 500 },
      { type: 'pointerMove', x, y },
      { type: 'pointerDown', button },
      { type: 'pause', duration: 50 },
      { type: 'pointerUp', button },
    ]);
  }

  /** Writes at the end of a field. */
  async write(field: string, text: string): Promise<void> {
    await this.press(field);
    await this.type(`\uE010${text}`);
  }

  async type(text: string): Promise<void> {
    const strokes = [...text].flatMap((value) => [
      { type: 'keyDown', value },
      { type: 'keyUp', value },
    ]);
    await this.engine.perform('key', strokes);
  }

  async see(name: string): Promise<void> {
    await this.waitFor(name);
  }

  /** Things still move while a page gets its data: what stays in place from one look to the next can be pressed. */
  private async waitFor(name: string): Promise<Place> {
    let place: Place | null = null;
    await expect(async () => {
      const before = place;
      place = (await this.engine.evaluate(`(${findPlace})(${JSON.stringify(name)})`)) as Place;
      expect(place, name).not.toBeNull();
      expect(place).toEqual(before);
    }).toPass({ timeout: 30_000, intervals: [50] });
    return place!;
  }
}

/** The middle of what the user reads or knows under a name, unless something else lies over it. */
function findPlace(name: string): Place | null {
  const labelled = [...document.querySelectorAll('input, textarea, select, button, [aria-label]')];
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const found: Element[] = labelled.filter((element) => {
    const labels = [...((element as HTMLInputElement).labels ?? [])].map((each) => each.innerText);
    return [element.ariaLabel, ...labels].some((label) => label?.trim() === name);
  });
  const mentions: Element[] = [];
  while (texts.nextNode()) {
    const text = texts.currentNode.textContent?.trim() ?? '';
    if (text.includes(name)) {
      (text === name ? found : mentions).push(texts.currentNode.parentElement!);
    }
  }
  for (const element of [...found, ...mentions]) {
    element.scrollIntoView({ block: 'center' });
    const { x, y, width, height } = element.getBoundingClientRect();
    const middle = { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
    const hit = document.elementFromPoint(middle.x, middle.y);
    if (hit && (element.contains(hit) || hit.contains(element))) {
      return middle;
    }
  }
  return null;
}
