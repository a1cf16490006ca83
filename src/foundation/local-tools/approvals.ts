import { createHash } from 'node:crypto';
import { readFileSync, rmSync } from 'node:fs';
import { attemptSync } from '../attemptSync.ts';
import type { Clock } from '../clock.ts';
import { writeFileAtomicSync } from '../durable/atomicWrite.ts';
import { isMissingPathError } from '../errors/errorCause.ts';
import { isUnknownRecord } from '../validate/records.ts';
import { isTambLocalToolAction, type LocalToolAction } from './actions.ts';
import type { MacMailMessage } from './macMailMessage.ts';

/** Where a command runs. */
export interface CommandPlace {
  workingDirectory?: string;
  /** It can change nothing outside of that folder. */
  isConfined?: boolean;
}

/** The user's consent to one request. */
export interface LocalToolApproval extends CommandPlace {
  id: string;
  action: LocalToolAction;
  target: string;
  resourcePath?: string;
  accountScope?: string;
  recordedAtMs?: number;
}

/** What a request is about to do. */
export interface ApprovalDescription extends CommandPlace {
  action: LocalToolAction;
  target: string;
  /** What is to happen, in words. */
  description?: string;
  recipient?: string;
  /** What the request creates. */
  resourcePath?: string;
  /** The request only goes on with what an approved one has created. */
  attachToResourcePath?: string;
  /** The target is no command line, but stands for whatever runs there. */
  targetKind?: 'command_already_running';
  /** It goes on after the request has been answered. */
  outlivesScope?: true;
}

const APPROVAL_LIFETIME_MS = 10 * 60_000;

export function parseLocalToolApproval(value: unknown): LocalToolApproval | undefined {
  if (!isUnknownRecord(value)) return undefined;
  const { id, action, target, workingDirectory, isConfined, resourcePath, accountScope, recordedAtMs } =
    value;
  if (typeof id !== 'string' || id === '' || !isTambLocalToolAction(action) || typeof target !== 'string')
    return undefined;
  return {
    id,
    action,
    target,
    ...(typeof workingDirectory === 'string' && { workingDirectory }),
    ...(typeof isConfined === 'boolean' && { isConfined }),
    ...(typeof resourcePath === 'string' && { resourcePath }),
    ...(typeof accountScope === 'string' && accountScope !== '' && { accountScope }),
    ...(typeof recordedAtMs === 'number' && Number.isFinite(recordedAtMs) && { recordedAtMs }),
  };
}

/** The user wasn't shown what an approval leaves out, and left it to the Bot. */
export const isApprovedPlace = (approval: CommandPlace, describes: CommandPlace): boolean =>
  (approval.workingDirectory ?? describes.workingDirectory) === describes.workingDirectory &&
  (approval.isConfined !== true || describes.isConfined === true);

export const approvalMatches = (approval: LocalToolApproval, describes: ApprovalDescription): boolean =>
  (approval.action === describes.action &&
    approval.target === describes.target &&
    isApprovedPlace(approval, describes)) ||
  (approval.resourcePath !== undefined && approval.resourcePath === describes.attachToResourcePath);

/** A digest, so that the mail itself is never written down. */
export const macMailSendApprovalTarget = ({ from, to, cc, subject, body }: MacMailMessage): string =>
  createHash('sha256')
    .update(JSON.stringify([from, to, cc, subject, body]))
    .digest('hex');

/** The list under a field of a file. Empty when the file is absent; throws when it can't be read. */
export function readListFile(path: string, field: string): unknown[] {
  const text = attemptSync(() => readFileSync(path, 'utf8'));
  if (!text.ok && isMissingPathError(text.error)) return [];
  if (!text.ok) throw text.error;
  const file: unknown = JSON.parse(text.value);
  if (!isUnknownRecord(file) || !Array.isArray(file[field])) throw new Error(`${field} is not a list`);
  return file[field];
}

/** What can't be read approves nothing. */
function readRecordedApprovals(path: string, nowMs: number): LocalToolApproval[] {
  const records = attemptSync(() => readListFile(path, 'approvals'));
  return (records.ok ? records.value : [])
    .flatMap((record) => parseLocalToolApproval(record) ?? [])
    .filter(({ recordedAtMs = nowMs }) => Math.abs(nowMs - recordedAtMs) <= APPROVAL_LIFETIME_MS);
}

export interface ApprovalFiles {
  approvalsPath: string;
  retirementsPath: string;
}

/** The approval of that id, unless it has aged or was retired. */
export function findLiveApproval(
  files: ApprovalFiles,
  id: string,
  nowMs: number,
): LocalToolApproval | undefined {
  const retired = attemptSync(() => readListFile(files.retirementsPath, 'retiredIds'));
  if (!retired.ok || retired.value.includes(id)) return undefined;
  return readRecordedApprovals(files.approvalsPath, nowMs).find((approval) => approval.id === id);
}

export interface ApprovalRecorder {
  record(approval: LocalToolApproval): void;
  withdraw(id: string): void;
  clear(): void;
}

/** The host's side of the approvals file. Each change is on disk when it returns. */
export function createApprovalRecorder(path: string, clock: Pick<Clock, 'now'>): ApprovalRecorder {
  const write = (approvals: readonly LocalToolApproval[]) => {
    if (approvals.length === 0) rmSync(path, { force: true });
    else writeFileAtomicSync(path, JSON.stringify({ approvals }), { mode: 0o600 });
  };
  const allBut = (id: string) =>
    readRecordedApprovals(path, clock.now()).filter((approval) => approval.id !== id);
  return {
    record: (approval) => write([...allBut(approval.id), { ...approval, recordedAtMs: clock.now() }]),
    withdraw: (id) => write(allBut(id)),
    clear: () => write([]),
  };
}
