export type WrapIterator = (
  iterator: ReadableStreamAsyncIterator<unknown>,
) => ReadableStreamAsyncIterator<unknown>;

const names = ['values', Symbol.asyncIterator] as const;
let installed: WrapIterator | null = null;

/**
 * Passes every iterator over a readable stream through `wrap`, for the whole process. Returns a function that
 * uninstalls it. While one wrapper is installed, installing another changes nothing.
 */
export function wrapStreamIteration(wrap: WrapIterator): () => void {
  if (installed) return () => {};
  const { prototype } = ReadableStream;
  const originals = names.map((name) => [name, Object.getOwnPropertyDescriptor(prototype, name)] as const);

  for (const [name, original] of originals) {
    const iterate = original?.value as ReadableStream['values'] | undefined;
    if (!iterate) continue;
    const wrapped = function (this: ReadableStream, options?: ReadableStreamIteratorOptions) {
      return wrap(iterate.call(this, options));
    };
    Object.defineProperty(prototype, name, { ...original, value: wrapped });
  }
  installed = wrap;

  return () => {
    if (installed !== wrap) return;
    for (const [name, original] of originals) if (original) Object.defineProperty(prototype, name, original);
    installed = null;
  };
}
