/** Something the person at the keyboard can mend; the message says how. */
export class Problem extends Error {}

/** Runs a script's body; a problem ends it with its one message, anything else with a stack. */
export async function runScript(body: () => Promise<number | void>): Promise<void> {
  try {
    process.exitCode = (await body()) ?? 0;
  } catch (error) {
    const isDiskFull = error instanceof Error && 'code' in error && error.code === 'ENOSPC';
    if (isDiskFull) console.error('The disk is full. Free some space, then try again.');
    else if (error instanceof Problem) console.error(error.message);
    else console.error(error);
    process.exitCode = 1;
  }
}
