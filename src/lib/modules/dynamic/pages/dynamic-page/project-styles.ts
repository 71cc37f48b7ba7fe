/** Gives the document the styles of the loaded project, in place of those of the project before. */
export function replaceProjectStyles(classes: string, globalStyles: string): void {
  replaceStyleElement('config-loaded-styles', classes);
  replaceStyleElement('config-loaded-global-styles', globalStyles);
}

function replaceStyleElement(id: string, text: string): void {
  document.getElementById(id)?.remove();
  const style = document.createElement('style');
  style.id = id;
  const frame = document.getElementById('app-emulator');
  style.textContent = frame ? keepInFrame(text) : text;
  (frame ?? document.head).append(style);
}

/**
 * The designer shows the project in a frame, which is the whole document to the project's styles. They stand in it:
 * up to 26.3, Safari applies rules of a scope that is named by a selector to no field.
 */
function keepInFrame(text: string): string {
  const framed = text.replace(/(^|[\s,{}])(?:html|body|:root)(?=[\s,{.:>[])/g, '$1:scope');
  return `@scope {\n${framed}\n}`;
}
