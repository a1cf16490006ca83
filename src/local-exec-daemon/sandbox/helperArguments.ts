import { resolve } from 'node:path';
import {
  type Checked,
  rpcArray,
  rpcBoolean,
  rpcLiteral,
  rpcObject,
  rpcOptional,
  rpcString,
  rpcUnion,
} from '../../foundation/validate/rpcValidator.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { sandboxStore } from './buildCaches.ts';
import { findHomeFolder, unique } from './paths.ts';
import { allowsNetwork, type PatternsByFolder, type WorkspacePolicy } from './sandboxPolicy.ts';

const paths = rpcArray(rpcString());

/** What the sandbox helper is told. All paths are absolute. */
const helperPolicy = rpcObject({
  type: rpcUnion(rpcLiteral('workspace_readwrite'), rpcLiteral('workspace_readonly')),
  /** The workspace. */
  cwd: rpcString(),
  readBoundary: rpcUnion(rpcLiteral('workspace'), rpcLiteral('system')),
  hardcodedReadPaths: paths,
  additionalReadonlyPaths: paths,
  additionalReadwritePaths: paths,
  disableTmpWrite: rpcBoolean(),
  networkAccess: rpcBoolean(),
  /** Glob patterns of what the command may not even read. */
  ignoreMapping: paths,
  /** Neither readable nor writable, but for the command's own folders inside them. */
  hiddenPaths: paths,
  ownFolders: paths,
  /** The user's home folder. No hidden entry of it is ever writable. */
  home: rpcOptional(rpcString()),
  /** Takes the place of the home folder: see `homeStandIn.ts`. */
  homeStandIn: rpcOptional(rpcString()),
  /** Holds the helper's own files. No confined command reaches it. */
  store: rpcString(),
});
export type HelperPolicy = Checked<typeof helperPolicy>;

/** What programs need in order to run at all. */
const SYSTEM_READ_PATHS =
  '/usr /bin /sbin /lib /lib32 /lib64 /etc /opt /nix /System /Library /private/etc /private/var/select'.split(
    ' ',
  );

export function toHelperPolicy(
  policy: WorkspacePolicy,
  root: string,
  workspaceReadEnabled = true,
): HelperPolicy {
  const absolute = (listed: string[] = []) => listed.map((path) => resolve(root, path));
  const flattened = (mapping: PatternsByFolder = {}) =>
    Object.entries(mapping).flatMap(([folder, patterns]) =>
      patterns.map((pattern) => resolve(root, folder, pattern)),
    );
  const isBounded = workspaceReadEnabled && policy.readBoundary === 'workspace';
  return {
    type: policy.type,
    cwd: root,
    readBoundary: isBounded ? 'workspace' : 'system',
    hardcodedReadPaths: unique([
      ...SYSTEM_READ_PATHS,
      ...(isBounded ? absolute(policy.additionalReadPaths) : []),
    ]),
    additionalReadonlyPaths: unique([
      ...absolute(policy.additionalReadonlyPaths),
      ...flattened(policy.writeProtectionMapping),
    ]),
    additionalReadwritePaths:
      policy.type === 'workspace_readwrite' ? absolute(policy.additionalReadwritePaths) : [],
    disableTmpWrite: policy.disableTmpWrite ?? false,
    networkAccess: allowsNetwork(policy.networkPolicy),
    ignoreMapping: flattened(policy.ignoreMapping),
    hiddenPaths: [],
    ownFolders: [],
    ...withoutAbsent({ home: findHomeFolder() }),
    store: sandboxStore(),
  };
}

/** All that the command may write, as long as it isn't protected. */
export const writablePathsOf = (policy: HelperPolicy): string[] => [
  ...(policy.type === 'workspace_readwrite' ? [policy.cwd] : []),
  ...policy.additionalReadwritePaths,
];

export const helperArguments = (policy: HelperPolicy, command: readonly string[]): string[] => [
  '--policy',
  Buffer.from(JSON.stringify(policy)).toString('base64url'),
  '--',
  ...command,
];

export function readHelperArguments([flag, encoded = '', dashes, ...command]: string[]): {
  policy: HelperPolicy;
  command: string[];
} {
  if (flag !== '--policy' || dashes !== '--' || command.length === 0)
    throw new Error('Usage: --policy POLICY -- PROGRAM [ARGUMENT…]');
  const checked = helperPolicy.check(JSON.parse(Buffer.from(encoded, 'base64url').toString()), []);
  if (!checked.ok) throw new Error(`The policy is malformed at ${checked.path.join('.')}`);
  return { policy: checked.value, command };
}
