/** A text that the user can pass on to somebody who may help. */
export function errorText(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const own = `${error.name}: ${error.message}`;
  // Some engines begin the stack with the message, some don't.
  const stack = error.stack?.includes(error.message)
    ? error.stack
    : [own, error.stack].filter(Boolean).join('\n');
  return error.cause === undefined ? stack : `${stack}\nCaused by ${errorText(error.cause)}`;
}
