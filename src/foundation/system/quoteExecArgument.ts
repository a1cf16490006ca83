/**
 * An argument for the `Exec` line of a desktop entry: quoted for the command line, then escaped again as any text of
 * that file. "%" would begin a field. Some desktops start no program whose path is quoted, so a plain one isn't.
 */
export const quoteExecArgument = (argument: string): string =>
  /^[\w./+@:-]+$/.test(argument)
    ? argument
    : `"${argument
        .replaceAll(/["`$\\]/g, String.raw`\$&`)
        .replaceAll('\\', '\\\\')
        .replaceAll('%', '%%')}"`;
