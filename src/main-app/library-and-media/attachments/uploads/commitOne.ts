import { ATTACHMENT_STORE_FULL, ATTACHMENT_TOO_LARGE } from '../../../../contracts/host/attachments.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { EdgeCallFailure } from '../../../../foundation/edge/edgeCallFailure.ts';
import { TambDomainError } from '../../../../foundation/errors/domainError.ts';
import { COMPUTER_ATTACHMENT_LIMITS } from '../../../../foundation/model/files/attachmentLimits.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { OrvoBotAttachmentUploadRefusal as Refusal } from '../../../../proto/duzaziru/v1/attachments_pb.js';
import { type BoxUploads, uploadToBox } from './boxUpload.ts';
import type { CommitEvent } from './commitTelemetry.ts';
import type { Preuploads } from './preuploads.ts';
import {
  scopeKeyOf,
  type StoreAttachmentUploader,
  type UploadOutcome,
  type UploadRequest,
} from './storeUploader.ts';
import { refusalClassOf } from './uploadFailure.ts';

export interface CommitDeps {
  uploader: StoreAttachmentUploader;
  preuploads: Preuploads;
  box: BoxUploads;
  clock: Clock;
  onCommit(event: CommitEvent): void;
  onEdgeFailure(leg: string, errorClass: string): void;
}

/** By staged path: what is in the store already, so that a second attempt uploads nothing. */
export type CommittedRecords = Map<string, CommittedRecord>;

interface CommittedRecord {
  scopeKey: string;
  sizeBytes: number;
  alias: string;
  /** Uploaded ahead, for a message that hasn't gone yet. */
  isUnsent: boolean;
}

export interface FileCommit extends UploadRequest {
  path: string;
  /** The box is no fallback, unless the backend itself chooses it. */
  storeRouted: boolean;
  /** Shared by the files of one message. */
  boxBudget: { remainingMs: number };
}

/** The store didn't take the file, and nobody else can. */
export class StoreMiss extends TambDomainError {
  override name = 'StoreMiss';
  readonly errorClass: string;
  readonly isTransport: boolean;

  constructor(message: string, outcome: UploadOutcome) {
    super(message);
    this.errorClass = missClassOf(outcome);
    this.isTransport = outcome.kind === 'failed' && outcome.isTransport;
  }
}

const missClassOf = (outcome: UploadOutcome) => ('errorClass' in outcome ? outcome.errorClass : outcome.kind);
const tooLarge = (detail: string) => new EdgeCallFailure({ code: ATTACHMENT_TOO_LARGE, detail });

/** Puts one file into the store, or else into the box. Gives its alias or its path. */
export async function commitOneAttachment(
  file: FileCommit,
  committed: CommittedRecords,
  deps: CommitDeps,
): Promise<string> {
  const { agentId, path, sizeBytes, storeRouted } = file;
  const { uploader, preuploads, clock, onCommit, onEdgeFailure } = deps;
  const scopeKey = scopeKeyOf(file);
  const known = committed.get(path);
  if (known?.scopeKey === scopeKey && known.sizeBytes === sizeBytes) {
    onCommit({
      agentId,
      route: 'reused',
      outcome: { kind: 'store', alias: known.alias },
      sizeBytes,
      sendWaitMs: 0,
    });
    return known.alias;
  }

  const startMs = clock.monotonicNow();
  const preuploaded = await preuploads.take(file, path, file);
  const outcome = preuploaded ?? (await uploader.upload(file));
  file.signal.throwIfAborted();
  const sendWaitMs = clock.monotonicNow() - startMs;
  onCommit({ agentId, route: preuploaded ? 'preupload' : 'direct', outcome, sizeBytes, sendWaitMs });

  if (outcome.kind === 'store') {
    committed.set(path, { scopeKey, sizeBytes, alias: outcome.alias, isUnsent: preuploaded !== null });
    return outcome.alias;
  }
  if (outcome.kind === 'store-full')
    throw new EdgeCallFailure({
      code: ATTACHMENT_STORE_FULL,
      detail: "the agent's attachment storage is full",
    });
  if (storeRouted && outcome.kind !== 'box') {
    onEdgeFailure('store-unavailable', outcome.errorClass);
    if (outcome.errorClass === refusalClassOf(Refusal.TOO_LARGE))
      throw tooLarge("the attachment is larger than the agent's storage accepts");
    throw new StoreMiss('the store upload did not finish and the box is not used', outcome);
  }
  if (storeRouted || outcome.kind !== 'box') onEdgeFailure('store-fallback', missClassOf(outcome));
  return commitToBox(file, outcome, deps);
}

async function commitToBox(
  file: FileCommit,
  storeOutcome: UploadOutcome,
  { box, clock }: CommitDeps,
): Promise<string> {
  const { boxBudget } = file;
  if (file.sizeBytes > COMPUTER_ATTACHMENT_LIMITS.forName(file.filename))
    throw storeOutcome.kind === 'failed'
      ? new StoreMiss("the store upload failed and the computer can't take the file", storeOutcome)
      : tooLarge('the attachment is larger than the computer accepts');
  const timeoutMs = Math.max(1, Math.floor(boxBudget.remainingMs));
  const deadline = createDeadlinePolicy({ name: 'attachment-box-commit', timeoutMs, clock });
  const startMs = clock.monotonicNow();
  try {
    return await deadline.run((signal) => uploadToBox({ ...file, signal }, box), file.signal);
  } finally {
    boxBudget.remainingMs -= clock.monotonicNow() - startMs;
  }
}
