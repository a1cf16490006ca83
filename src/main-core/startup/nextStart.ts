import type { Facts } from '../../desktop-runtime/contract/facts.ts';

/** What the app tells its next start. A link that it was opened with has been followed, and isn't followed twice. */
export const argumentsOfNextStart = ({ argv }: Pick<Facts, 'argv'>): string[] =>
  argv.filter((argument) => argument.startsWith('-'));
