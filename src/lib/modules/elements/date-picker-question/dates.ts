/** The mask of the browser's own date fields. */
export const ISO_MASK = 'yyyy-mm-dd';

const PARTS = /dd|mm|yyyy/g;

/** Writes the day by a mask, in local time. */
export function formatDate(date: Date, mask: string): string {
  const parts: Record<string, string> = {
    dd: String(date.getDate()).padStart(2, '0'),
    mm: String(date.getMonth() + 1).padStart(2, '0'),
    yyyy: String(date.getFullYear()).padStart(4, '0'),
  };
  return mask.replace(PARTS, (part) => parts[part]);
}

/**
 * The day that a stored value stands for, or undefined when it can't be read as one. The mask comes
 * first: "05/03/2024" alone may be a day in March or in May. No time zone moves a plain day.
 */
export function readDate(value: unknown, mask: string): Date | undefined {
  if (typeof value === 'string') {
    return readByMask(value, mask) ?? readByMask(value, ISO_MASK) ?? readIsoTime(value);
  }
  return typeof value === 'number' || value instanceof Date ? new Date(value) : undefined;
}

function readByMask(text: string, mask: string): Date | undefined {
  const pattern = mask
    .replace(/[^a-z\d]/gi, '\\$&')
    .replace(PARTS, (part) => `(?<${part}>\\d{${part.length}})`);
  const { dd = 1, mm = 1, yyyy } = new RegExp(`^${pattern}$`).exec(text)?.groups ?? {};
  const date = new Date(2000, 0, 1);
  date.setFullYear(Number(yyyy), Number(mm) - 1, Number(dd));
  // 31/02 would be a day in March.
  return formatDate(date, mask) === text ? date : undefined;
}

/** A moment, which is another day in another time zone. */
function readIsoTime(text: string): Date | undefined {
  const isTime = /^\d{4}-\d{2}-\d{2}[T ]\d{2}:\d{2}/.test(text);
  const date = new Date(text.replace(' ', 'T'));
  return isTime && !isNaN(date.getTime()) ? date : undefined;
}

/** The first day of the year. In January that of the year before, which people still work on. */
export function getCurrentYear(): Date {
  const today = new Date();
  const isJanuary = today.getMonth() === 0;
  return new Date(today.getFullYear() - (isJanuary ? 1 : 0), 0, 1);
}
