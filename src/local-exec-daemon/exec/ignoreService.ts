import type { PatternsByFolder } from '../sandbox/sandboxPolicy.ts';

/** On this computer no file is hidden from a request that the user has allowed. */
export class DefaultIgnoreService {
  readonly isMivrenIgnored = async (_path: string): Promise<boolean> => false;
  readonly isGitIgnored = async (_path: string): Promise<boolean> => false;
  readonly isIgnoredByAny = async (_path: string): Promise<boolean> => false;
  readonly isRepoBlocked = async (_path: string): Promise<boolean> => false;
  readonly listMivrenIgnoreFilesByRoot = async (_root: string): Promise<string[]> => [];
  readonly getRepoBlockExcludeGlobs = async (_root: string): Promise<string[]> => [];
  readonly getMivrenIgnoreMapping = async (): Promise<PatternsByFolder> => ({});
  readonly getGitIgnoreMapping = async (): Promise<PatternsByFolder> => ({});
}
