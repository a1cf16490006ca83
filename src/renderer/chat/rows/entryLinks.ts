import { isHiddenEntry } from '../../../card-formats/hiddenEntries.ts';
import { isOrderAnswer } from '../../../card-formats/orders/orderAnswer.ts';
import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { canvasIdOf, collectPageLinksShownAsWidgets } from '../../client/entries/pageLinks.ts';
import { orderOf } from '../cards/order-outcomes/receipts.ts';
import { agentExchangeOf, isCloudAgent } from './agentComms.ts';
import { dedupeTargetedAsks, targetedAskKeyOf } from './entryPasses.ts';
import { isSentAs } from './entryTraits.ts';
import type { FoldOptions } from './foldOptions.ts';

export interface AutoReviewStacks {
  /** The members of each group, by the id of the first, whose row shows them all. */
  membersByHost: ReadonlyMap<string, readonly TranscriptEntry[]>;
  draftMembersByHost: ReadonlyMap<string, readonly TranscriptEntry[]>;
  hiddenEntryIds: ReadonlySet<string>;
}

/** What entries mean for the rows of other entries, however far apart they are. */
export interface EntryLinks {
  supersededMcpApps: ReadonlySet<string>;
  repeatedAsks: ReadonlySet<string>;
  pageLinksShownAsWidgets: ReadonlySet<string>;
  autoReviewStacks: AutoReviewStacks;
  /** The user's replies to orders, which the orders' cards show. */
  hiddenOrderReplies: ReadonlySet<string>;
  /** Cloud agents that show as peers of an exchange, and so need no launch card. Null where none show as peers. */
  exchangedCloudAgentIds: ReadonlySet<string> | null;
}

/** The links hold for as long as no such entry comes, goes or changes, and nothing comes between two approvals. */
export function bearsOnLinks(entry: TranscriptEntry): boolean {
  if (entry.kind !== 'send-message')
    return entry.kind === 'mcp-app' || isOrderReply(entry) || isCloudAgent(agentExchangeOf(entry)?.peer);
  const isPage = (canvasIdOf(entry, 'link') ?? canvasIdOf(entry, 'target')) !== null;
  return (
    isPage ||
    isApproval(entry) ||
    orderOf(entry) !== undefined ||
    targetedAskKeyOf(entry) !== null ||
    draftBatchOf(entry) !== null
  );
}

export const isApproval = (entry: TranscriptEntry): boolean => isSentAs(entry, 'auto-review-approval');

/** What the links depend on beside the entries. */
export type LinkOptions = Omit<FoldOptions, 'translate' | 'today'>;

export function collectEntryLinks(entries: readonly TranscriptEntry[], options: LinkOptions): EntryLinks {
  const linking = entries.filter(bearsOnLinks);
  const apps = linking.filter((entry) => entry.kind === 'mcp-app');
  // Two calls may show the same app, each with an answer of its own.
  const appVersions = Map.groupBy(apps, ({ id, toolCallId = id }) => toolCallId);
  const peerIds = linking.flatMap((entry) => agentExchangeOf(entry)?.peer.id ?? []);
  return {
    supersededMcpApps: idsOf([...appVersions.values()].flatMap((versions) => versions.slice(0, -1))),
    repeatedAsks: idsOf(linking).difference(idsOf(dedupeTargetedAsks(linking))),
    pageLinksShownAsWidgets: collectPageLinksShownAsWidgets(
      options.rendersPageWidgets ? linking : [],
      standsAlone,
    ),
    autoReviewStacks: stacksOf(approvalRunsOf(entries), draftBatchesOf(linking)),
    hiddenOrderReplies: orderRepliesIn(linking),
    exchangedCloudAgentIds: options.rendersCloudAgentPeers
      ? new Set([...peerIds, ...(options.cloudAgentPeerIds ?? [])])
      : null,
  };
}

const isOrderReply = (entry: TranscriptEntry) =>
  entry.kind === 'message' && entry.role === 'user' && isOrderAnswer(entry.content);

/** One reply for each order: the same words, written by hand, are a message. */
function orderRepliesIn(entries: readonly TranscriptEntry[]): Set<string> {
  const replies = new Set<string>();
  const awaited: unknown[] = [];
  for (const entry of entries) {
    if (entry.kind === 'send-message' && entry.respondedValueEchoed && orderOf(entry))
      awaited.push(entry.respondedValue);
    const place = entry.kind === 'message' && isOrderReply(entry) ? awaited.indexOf(entry.content) : -1;
    if (place === -1) continue;
    awaited.splice(place, 1);
    replies.add(entry.id);
  }
  return replies;
}

const idsOf = (entries: readonly TranscriptEntry[]) => new Set(entries.map(({ id }) => id));

/** A link that comes with words of its own keeps its row. */
const standsAlone = ({ message }: SendMessageEntry) => !message.content;

function draftBatchOf(entry: TranscriptEntry): string | null {
  if (entry.kind !== 'send-message' || !entry.batchId || !entry.message.type.endsWith('-draft')) return null;
  return `${entry.message.type}:${entry.batchId}`;
}

function draftBatchesOf(entries: readonly TranscriptEntry[]): TranscriptEntry[][] {
  const batches = Map.groupBy(entries, draftBatchOf);
  batches.delete(null);
  return [...batches.values()];
}

function approvalRunsOf(entries: readonly TranscriptEntry[]): TranscriptEntry[][] {
  const runs: TranscriptEntry[][] = [];
  let run: TranscriptEntry[] = [];
  for (const entry of entries) {
    if (isApproval(entry)) {
      if (run.push(entry) === 1) runs.push(run);
    } else if (run.length > 0 && !isHiddenEntry(entry)) run = [];
  }
  return runs;
}

function stacksOf(approvals: TranscriptEntry[][], drafts: TranscriptEntry[][]): AutoReviewStacks {
  const hiddenEntryIds = new Set<string>();
  const byHost = (groups: TranscriptEntry[][]) => {
    const stacks = new Map<string, TranscriptEntry[]>();
    for (const members of groups) {
      const [host, ...others] = members;
      if (!host || others.length === 0) continue;
      stacks.set(host.id, members);
      for (const { id } of others) if (id !== host.id) hiddenEntryIds.add(id);
    }
    return stacks;
  };
  return { membersByHost: byHost(approvals), draftMembersByHost: byHost(drafts), hiddenEntryIds };
}
