import type { Gallery } from './platform';

/** The pictures of the phone, which the browser lets the user choose from. */
export class BrowserGallery implements Gallery {
  choose(isMultiple: boolean): Promise<File[]> {
    return new Promise((resolve) => {
      const chooser = document.createElement('input');
      Object.assign(chooser, { type: 'file', accept: 'image/*', multiple: isMultiple });
      chooser.onchange = () => resolve([...(chooser.files ?? [])]);
      chooser.oncancel = () => resolve([]);
      chooser.click();
    });
  }
}
