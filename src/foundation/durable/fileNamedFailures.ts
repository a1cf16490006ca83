import type { DurableFile } from './durableFile.ts';

/** The same file, whose failures begin with a name that a reader of logs knows. */
export function withFileNamedFailures<T>(file: DurableFile<T>, name: string): DurableFile<T> {
  const named = <Result>(run: () => Result): Result => {
    try {
      return run();
    } catch (failure) {
      // The same object, so that callers still know it by its class and code.
      if (failure instanceof Error) failure.message = `${name}: ${failure.message}`;
      throw failure;
    }
  };
  return {
    read: () => named(() => file.read()),
    write: (text) => named(() => file.write(text)),
    remove: () => named(() => file.remove()),
    discard: () => named(() => file.discard()),
  };
}
