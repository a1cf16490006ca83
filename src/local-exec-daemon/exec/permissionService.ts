import { INSECURE_NONE } from '../sandbox/sandboxPolicy.ts';
import type { ShouldBlockShellCommand } from './shellDecision.ts';

/** Why a read or a write can't go ahead. */
export type Objection =
  | { kind: 'needs-approval'; reason: string }
  | { kind: 'user-rejected'; reason: string }
  | { kind: 'permission-denied'; message: string };

type ShouldEnforceShellInvariantBlocks = (
  ...asked: Parameters<ShouldBlockShellCommand>
) => Promise<{ kind: 'allow' } | { kind: 'block'; reason: string }>;
type IsAllowlisted = (name: string) => Promise<boolean>;

/** Allows everything: on this computer the executor has asked for consent before a request gets this far. */
export class DefaultPermissionService {
  shouldBlockShellCommand: ShouldBlockShellCommand = async (_context, { requestedPolicy }) => ({
    kind: 'allow',
    policy: requestedPolicy ?? INSECURE_NONE,
  });
  shouldEnforceShellInvariantBlocks: ShouldEnforceShellInvariantBlocks = async () => ({ kind: 'allow' });
  isShellCommandFullyAllowlisted: IsAllowlisted = async () => false;
  isMcpFullyAllowlisted: IsAllowlisted = async () => false;

  readonly shouldBlockRead = async (_path: string): Promise<Objection | false> => false;
  readonly shouldBlockWrite = async (_path: string): Promise<Objection | false> => false;
  readonly shouldBlockMcp = async (_tool: string): Promise<Objection | false> => false;
  readonly isWebFetchFullyAllowlisted: IsAllowlisted = async () => false;
  readonly addToAllowList = (_entry: string): void => {};
  readonly addToDenyList = (_entry: string): void => {};

  setShouldBlockShellCommand(answer: ShouldBlockShellCommand): void {
    this.shouldBlockShellCommand = answer;
  }

  setShouldEnforceShellInvariantBlocks(answer: ShouldEnforceShellInvariantBlocks): void {
    this.shouldEnforceShellInvariantBlocks = answer;
  }

  setIsShellCommandFullyAllowlisted(answer: IsAllowlisted): void {
    this.isShellCommandFullyAllowlisted = answer;
  }

  setIsMcpFullyAllowlisted(answer: IsAllowlisted): void {
    this.isMcpFullyAllowlisted = answer;
  }
}
