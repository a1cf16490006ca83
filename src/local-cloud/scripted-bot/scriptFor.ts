import { echo } from './scripts/talk.ts';
import type { Script } from './turn.ts';

/** The first word of a prompt picks the script. Any other prompt comes back as it is. */
export function scriptFor(scripts: Readonly<Record<string, Script>>, prompt: string): Script {
  const word = prompt.trim().split(/\s+/, 1)[0] ?? '';
  return (Object.hasOwn(scripts, word) && scripts[word]) || echo;
}
