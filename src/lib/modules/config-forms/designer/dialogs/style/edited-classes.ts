import type { StyleClasses, StyleProperty } from '#lib/documents/config-document';

/** A style class in the dialog. */
export interface EditedClass {
  readonly name: string;
  rows: StyleProperty[];
  /** False for a name that only the project's own style sheets know. */
  readonly isRecorded: boolean;
}

/** The style classes of a piece, with copies of what they set. */
export class EditedClasses {
  /** In the order in which the piece names them. */
  readonly listed: EditedClass[] = [];

  constructor(
    styles: string,
    private readonly stored: StyleClasses,
  ) {
    for (const name of styles.split(' ').filter(Boolean)) {
      this.list(name, this.isStored(name));
    }
  }

  /** What the piece stores. */
  get styles(): string {
    return this.listed.map(({ name }) => name).join(' ');
  }

  /** Gives the piece a class of the project, or a new one. */
  add(name: string): void {
    this.list(name, true);
  }

  /** The piece goes on without the class, which stays in the project. */
  remove(removed: EditedClass): void {
    this.listed.splice(this.listed.indexOf(removed), 1);
  }

  /** Why the classes can't be saved: what stands in one would break the style sheet of all. */
  findFault(): string | undefined {
    for (const { name, rows } of this.listed) {
      const row = rows.find((each) => !isBlank(each) && !isSound(each));
      if (row) {
        const property = row.propertyName || 'une propriété sans nom';
        return `${name} : ${property} ne peut pas être enregistré ainsi`;
      }
    }
    return undefined;
  }

  /** The classes as the project stores them. */
  toRecords(): StyleClasses {
    const records = this.listed
      .filter(({ rows, isRecorded }) => isRecorded || rows.length > 0)
      .map(({ name, rows }) => {
        const properties = rows
          .filter((row) => !isBlank(row))
          .map((row) => [row.propertyName, row] as const);
        return [name, { className: name, properties: Object.fromEntries(properties) }] as const;
      });
    return Object.fromEntries(records);
  }

  private list(name: string, isRecorded: boolean): void {
    if (this.listed.some((each) => each.name === name)) {
      return;
    }
    const properties = this.isStored(name) ? this.stored[name].properties : {};
    const rows = Object.values(properties).map((row) => ({ ...row }));
    this.listed.push({ name, rows, isRecorded });
  }

  private isStored(name: string): boolean {
    return Object.hasOwn(this.stored, name);
  }
}

const VALUES = ['webValue', 'androidValue', 'iosValue'] as const;

function isBlank(row: StyleProperty): boolean {
  return !row.propertyName && VALUES.every((value) => !row[value]);
}

function isSound(row: StyleProperty): boolean {
  return (
    /^[\w-]+$/.test(row.propertyName) && VALUES.every((value) => !/[{}]/.test(row[value] ?? ''))
  );
}
