import { homedir } from 'node:os';
import { join } from 'node:path';
import { isInside, realLocationOf } from '../files/confine.ts';

/** Whether removing this real path could take anything from the user's own Messages folder. */
export async function touchesUsersMessages(realPath: string): Promise<boolean> {
  const named = join(homedir(), 'Library', 'Messages');
  // The system may not let this process look at it.
  const own = await realLocationOf(named).catch(() => named);
  return isInside(own, realPath) || isInside(realPath, own);
}
