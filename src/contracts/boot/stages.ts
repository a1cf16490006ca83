/** The host's code runs in two stages, each a bundle beside the loader. The browser is started ahead of both. */
export type StageName = 'browser-start' | 'main-core' | 'main-app';

export type CodeCacheRead =
  { kind: 'hit' } | { kind: 'absent' } | { kind: 'rejected' } | { kind: 'failed'; errorClass: string };

/** The compiled form of one bundle and what it loads, kept so that the next start needn't compile it again. */
export interface CodeCache {
  /** How reading it has gone so far in this start. */
  readonly read: CodeCacheRead;
  persist(folder: string): Promise<void>;
}

/** Folder for compiled code, below the user data folder. */
export const CODE_CACHE_FOLDER = 'code-cache';

/** What the first stage exports. */
export interface CoreStageExports {
  /** Fulfilled once the second stage may run. */
  remainderDue: Promise<unknown>;
  noteStartupFailed(error: unknown): void;
}

/** What the second stage exports. */
export interface AppStageExports {
  reportMainCodeCache(codeCache: CodeCache): void;
}

/** Thrown by the first stage, while it loads, when this process has nothing more to do. It is no failure. */
export class StartupStop extends Error {
  override name = 'StartupStop';
}
