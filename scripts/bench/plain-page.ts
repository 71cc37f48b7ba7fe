/*
 * Builds the plain counterpart of the player's pages with bare DOM calls. It replaces the body by
 * one button for each count, and a press builds the form or the rows and appends them. Since the
 * function is carried to the browser as text, its helpers are nested in it and its input comes as
 * one argument.
 */
import type { Content } from './pages.ts';

/**
 * Makes a page whose buttons build by hand what the player is asked to show, with two elements for each
 * question. Runs in the browser, and so can't use anything outside itself.
 */
export function fillPlainPage({ content, counts }: { content: Content; counts: number[] }): void {
  const values: Record<string, string> = {};

  // Sets properties, not attributes, hence names such as htmlFor and textContent.
  const add = (parent: Node, name: string, members: object = {}) => {
    const element = Object.assign(document.createElement(name), members);
    parent.appendChild(element);
    return element;
  };
  // Kinds have the same numbers as in createQuestion: 2 is a drop-down, 3 a date, and the others
  // are text inputs.
  const createField = (form: Node, kind: number, key: string) => {
    if (kind !== 2) {
      return add(form, 'input', { id: key, type: kind === 3 ? 'date' : 'text' });
    }
    const field = add(form, 'select', { id: key });
    ['', 'One', 'Two', 'Three', 'Four', 'Five'].forEach((choice) =>
      add(field, 'option', { textContent: choice }),
    );
    return field;
  };
  const addQuestions = (form: Node, count: number) => {
    // The listeners share this list and read it when they run, so field 0 also reaches the parts
    // that are added after it.
    const conditionalParts: HTMLElement[] = [];
    for (let index = 0; index < count; index++) {
      const key = `field${index}`;
      const isRequired = index % 3 === 0;
      const label = add(form, 'label', {
        textContent: `Question ${index}${isRequired ? ' *' : ''}`,
        htmlFor: key,
      });
      const kind = content === 'text questions' ? 0 : index % 4;
      const field = createField(form, kind, key) as HTMLInputElement;
      field.addEventListener('input', () => {
        values[key] = field.value;
        field.classList.toggle('invalid', isRequired && !field.value);
        // Runs for input in any field, as a condition does that is checked more than once. When
        // field 0 says "short", the labels and fields 9, 19 and so on are hidden; any other value
        // shows them again.
        conditionalParts.forEach((part) => (part.hidden = values['field0'] === 'short'));
      });
      if (index % 10 === 9) {
        conditionalParts.push(label, field);
      }
    }
  };
  const addRows = (list: Node, count: number) => {
    for (let index = 0; index < count; index++) {
      const row = add(list, 'div');
      [`Row ${index}`, 'Second label', 'Third label'].forEach((textContent) =>
        add(row, 'div', { textContent }),
      );
      const button = add(row, 'button', { textContent: 'Open' });
      button.addEventListener('click', () => button.classList.toggle('pressed'));
    }
  };

  document.body.replaceChildren();
  add(document.head, 'style', {
    textContent: `
      body { margin: 8px; font: 16px sans-serif }
      label, button { display: block }
      input, select, button { box-sizing: border-box; width: 100%; height: 44px; margin-bottom: 16px }
      .invalid { border-color: red }
    `,
  });
  for (const count of counts) {
    const button = add(document.body, 'button', { textContent: `${count} ${content}` });
    button.addEventListener('click', () => {
      // Filled while it is outside the document and appended at the end, so the browser lays it
      // out once. Back removes it, and the next press builds a new one.
      const page = document.createElement('main');
      add(page, 'button', { textContent: 'Back' }).addEventListener('click', () => page.remove());
      (content === 'rows' ? addRows : addQuestions)(page, count);
      document.body.append(page);
    });
  }
}
