import { RequestFailure } from '../failure.ts';

/** Reads the JSON text of a project's file. A fault in it is told with its file and line, here and to players. */
export function parseFile<Content>(path: string, text: string): Content {
  try {
    return JSON.parse(text) as Content;
  } catch (error) {
    const [, fault, position = text.length] =
      /^(.*?)(?: in JSON at position (\d+).*)?$/s.exec((error as Error).message) ?? [];
    // A comma is missed where the next value begins, often a line below its place.
    const line = text.slice(0, Number(position)).trimEnd().split('\n').length;
    throw unreadable(`${path}, line ${line}: ${fault}`);
  }
}

export function unreadable(message: string): RequestFailure {
  console.error(`\n${message}`);
  return new RequestFailure(422, 'UnreadableProjectException', message);
}
