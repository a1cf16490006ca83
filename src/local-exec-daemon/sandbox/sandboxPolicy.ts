/** Patterns by the folder to which they are relative. */
export type PatternsByFolder = Record<string, string[]>;

export interface NetworkPolicy {
  allowAll: boolean;
  allowedDomains: string[];
}

interface CommonFields {
  debugOutputDir?: string;
  captureDenies?: boolean;
  enableSharedBuildCache?: boolean;
}

interface WorkspaceFields extends CommonFields {
  networkPolicy?: NetworkPolicy;
  networkPolicyStrict?: boolean;
  skipStatsigDefaults?: boolean;
  readBoundary?: 'workspace';
  /** Further readable paths. They count only with a read boundary. */
  additionalReadPaths?: string[];
  /** Stay read-only inside a writable workspace. */
  additionalReadonlyPaths?: string[];
  disableTmpWrite?: boolean;
  ignoreMapping?: PatternsByFolder;
  writeProtectionMapping?: PatternsByFolder;
  /** Workspace of the sandbox; by default the command's working folder. */
  sandboxWorkspaceRoot?: string;
}

export type InsecurePolicy = { type: 'insecure_none'; allowlistEscalated?: boolean } & CommonFields;
export type ReadonlyPolicy = { type: 'workspace_readonly' } & WorkspaceFields;
export type ReadWritePolicy = {
  type: 'workspace_readwrite';
  additionalReadwritePaths?: string[];
} & WorkspaceFields;
export type WorkspacePolicy = ReadonlyPolicy | ReadWritePolicy;
export type SandboxPolicy = InsecurePolicy | WorkspacePolicy;

export const INSECURE_NONE: InsecurePolicy = { type: 'insecure_none' };

/** The sandbox has the whole network or none of it, so a list of domains gets none rather than more than it names. */
export const allowsNetwork = (policy: NetworkPolicy | undefined): boolean => policy?.allowAll === true;
