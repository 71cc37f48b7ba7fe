/** The style value that shows the image of an address. A value that is one already stays as it is. */
export function toCssImage(address: string): string {
  return !address || address.startsWith('url(') ? address : `url(${JSON.stringify(address)})`;
}
