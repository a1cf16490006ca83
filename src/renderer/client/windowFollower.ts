import type { Client } from './client.ts';

/**
 * What follows the stores for as long as a window is open, whoever is signed in, and shows nothing there. It is found
 * by name: `follower`, exported from a `follower.ts` beside what it loads. That file loads with the page, so it should
 * import nothing but types.
 */
export interface WindowFollower {
  /** What its failures are reported under. */
  area: string;
  /** Fetches it once the start is over. */
  load(): Promise<(client: Client) => void>;
  /** A chat's own window goes without it. */
  isMainWindowOnly?: boolean;
}
