/** Whether these words of the command line are part of the name. Without any, all is measured. */
export function isWanted(name: string): boolean {
  return name.includes(process.argv.slice(2).join(' '));
}
