import {
  choice,
  nonEmptyText,
  number,
  text,
  wholeNumber,
} from '../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcLiteral,
  rpcNullable,
  rpcObject,
  rpcOptional,
  rpcUnion,
} from '../../foundation/validate/rpcValidator.ts';
import type { ReplySchema } from './replySchema.ts';

/** The words for coding runs in the cloud, which backend, host, box and pages share. */
const runStatus = choice('creating', 'running', 'finished', 'error', 'expired', 'unknown');
export type RunStatus = Checked<typeof runStatus>;

const readFailure = choice('unreachable', 'throttled', 'unauthenticated', 'rejected', 'internal');
/** Why a part of a run couldn't be read. */
export type ReadFailureClass = Checked<typeof readFailure>;

const pullRequestState = choice('none', 'open', 'draft', 'merged', 'closed');
export type PullRequestState = Checked<typeof pullRequestState>;

const mergeableState = choice('mergeable', 'conflicting', 'blocked', 'behind', 'unknown');
export type MergeableState = Checked<typeof mergeableState>;

const count = wholeNumber('count', 0);
const failed = rpcObject({ kind: rpcLiteral('failed'), reason: readFailure });
const skipped = rpcObject({ kind: rpcLiteral('skipped') });

const changedFile = rpcObject({ path: nonEmptyText, linesAdded: count, linesRemoved: count });
/** `path` is the one in the run, `boxPath` where the pages find the copy. */
const artifact = rpcObject({ path: nonEmptyText, boxPath: nonEmptyText, sizeBytes: count });
export type CloudAgentArtifact = Checked<typeof artifact>;

export const cloudAgentInfo = rpcObject({
  bcId: nonEmptyText,
  status: runStatus,
  name: text,
  prompt: text,
  branchName: text,
  prUrl: text,
  prState: pullRequestState,
  prStateSource: rpcUnion(rpcObject({ kind: choice('stored', 'live') }), failed),
  prNumber: rpcNullable(wholeNumber('positive integer', 1)),
  mergeableState,
  lastActivityAtMs: rpcNullable(number),
  updatedAtMs: rpcOptional(number),
  filesChanged: count,
  linesAdded: count,
  linesRemoved: count,
  files: rpcUnion(skipped, failed, rpcObject({ kind: rpcLiteral('listed'), files: rpcArray(changedFile) })),
  /** `unavailable`: the run keeps no list of them. */
  artifacts: rpcUnion(
    rpcObject({ kind: choice('skipped', 'unavailable') }),
    failed,
    rpcObject({ kind: rpcLiteral('listed'), files: rpcArray(artifact) }),
  ),
  /** Present when the run manages others. */
  project: rpcOptional(
    rpcObject({
      role: rpcLiteral('root'),
      workers: rpcUnion(rpcObject({ kind: rpcLiteral('counted'), active: count }), failed),
    }),
  ),
  /** The run that this one works for. */
  parentProject: rpcOptional(rpcObject({ bcId: nonEmptyText })),
  /** What the run ended with, in the service's words. */
  failure: rpcOptional(text),
});
export type CloudAgentInfo = Checked<typeof cloudAgentInfo>;

/** News of one run, as the host tells it to the pages. */
export interface CloudAgentUpdate {
  bcId: string;
  status: RunStatus;
  /** Orders the news of a run. */
  updatedAtMs: number;
}

// Apps that a run has built and proposes to publish

export const PUBLISH_STEPS = ['reviewing', 'building', 'deploying'] as const;
export type AppVisibility = 'private' | 'team' | 'public';

export interface PublishReview {
  state: 'running' | 'passed' | 'blocked' | 'failed';
  findings: readonly { text: string; isBlocking?: boolean }[];
}

export interface PublishProposal {
  /** A decision names it, so that nothing is published that the user hasn't seen. */
  id: string;
  bcId: string;
  slug: string;
  visibility: AppVisibility;
  status: 'pending' | 'confirming' | 'dismissed' | 'published';
  /** Folder of the app in the run's repository. */
  projectDir?: string;
  /** The domain below which the app is published. */
  apex?: string;
  /** Where the app is, or will be. */
  url?: string;
  /** It changes an app that is published already. */
  isUpdate?: boolean;
  /** The user's settings let it ship without asking. */
  isAutomatic?: boolean;
  decidedVia?: string;
  publish?: {
    /** One of `PUBLISH_STEPS`, "ready", "failed" or "unknown". */
    step?: string;
    unpublished?: boolean;
    errorMessage?: string;
    repoUrl?: string;
  };
  declaresDatabase?: boolean;
  previewImageBoxPath?: string;
  previewImageUrl?: string;
  review?: PublishReview;
  stoppedReview?: { reason: string };
  hasNewChanges?: boolean;
}

/** `listed`: newest first. */
export type PublishProposals = { kind: 'listed'; proposals: readonly PublishProposal[] } | { kind: 'none' };

export type PublishRefusalReason =
  | 'decided_elsewhere'
  | 'content_changed'
  | 'superseded'
  | 'not_found'
  | 'run_gone'
  | 'app_missing'
  | 'blocked'
  | 'invalid_slug'
  | 'not_configured'
  | 'other';

export interface PublishRefusal {
  kind: 'refused';
  reason: PublishRefusalReason;
  message: string;
}
export type PublishDecision = { kind: 'accepted' } | PublishRefusal;

// What such an app needs to know at run time

export const appSecretValue = rpcObject({ name: nonEmptyText, value: nonEmptyText });

/** Doesn't hold the value, which can be set but not read. */
export interface AppSecret {
  name: string;
  description?: string;
  isSet?: boolean;
}
export type AppSecrets =
  { kind: 'listed'; secrets: readonly AppSecret[] } | { kind: 'failed'; reason: string };
export type SavedAppSecrets =
  { kind: 'saved'; secrets: readonly AppSecret[] } | { kind: 'refused'; message?: string };

const kindOf = (kind: string, required: readonly string[], properties: ReplySchema['properties'] = {}) =>
  ({
    type: 'object',
    required: ['kind', ...required],
    properties: { kind: { const: kind }, ...properties },
  }) as const;
const secretList: ReplySchema = {
  type: 'array',
  items: { type: 'object', required: ['name'], properties: { name: { type: 'string' } } },
};

export const replySchemas = {
  proposals: {
    anyOf: [
      kindOf('none', []),
      kindOf('listed', ['proposals'], {
        proposals: {
          type: 'array',
          items: {
            type: 'object',
            required: ['id', 'bcId', 'slug', 'visibility', 'status'],
            properties: { id: { type: 'string' }, bcId: { type: 'string' }, slug: { type: 'string' } },
          },
        },
      }),
    ],
  },
  decision: { anyOf: [kindOf('accepted', []), kindOf('refused', ['reason', 'message'])] },
  secrets: {
    anyOf: [kindOf('listed', ['secrets'], { secrets: secretList }), kindOf('failed', ['reason'])],
  },
  savedSecrets: { anyOf: [kindOf('saved', ['secrets'], { secrets: secretList }), kindOf('refused', [])] },
} satisfies Record<string, ReplySchema>;
