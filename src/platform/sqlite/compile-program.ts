/** Compiles machine code while it arrives. */
export async function compileProgram(url: string): Promise<WebAssembly.Module> {
  try {
    return await WebAssembly.compileStreaming(fetch(url));
  } catch {
    // Some servers don't name the type of the file.
    return WebAssembly.compile(await (await fetch(url)).arrayBuffer());
  }
}
