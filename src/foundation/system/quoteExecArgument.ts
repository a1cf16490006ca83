/**
 * An argument for the `Exec` line of a desktop entry: quoted for the command line, then escaped again as any text of
 * that file. "%" would begin a field.
 */
export const quoteExecArgument = (argument: string): string =>
  `"${argument
    .replaceAll(/["`$\\]/g, String.raw`\$&`)
    .replaceAll('\\', '\\\\')
    .replaceAll('%', '%%')}"`;
