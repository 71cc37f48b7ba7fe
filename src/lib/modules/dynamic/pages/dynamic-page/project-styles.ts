/** Gives the document the styles of the loaded project, in place of those of the project before. */
export function replaceProjectStyles(classes: string, globalStyles: string): void {
  replaceStyleElement('config-loaded-styles', classes);
  replaceStyleElement('config-loaded-global-styles', globalStyles);
}

function replaceStyleElement(id: string, text: string): void {
  document.getElementById(id)?.remove();
  const style = document.createElement('style');
  style.id = id;
  style.textContent = text;
  document.head.append(style);
}
