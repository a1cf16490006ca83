import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { CloudAgentInfo, PullRequestState } from '../../../contracts/coordinator/cloudAgents.ts';
import { addressesInText } from '../../../foundation/model/links/addressesInText.ts';
import {
  parseCodebasePullUrl,
  parseGithubPullUrl,
} from '../../../foundation/model/links/pullRequestLinks.ts';
import { parseRichTextDoc, type RichTextNode, richTextNodesOf } from '../../client/rich-text/richTextDoc.ts';
import { entryTextOf } from '../rows/entryTraits.ts';
import { launchIn } from './launches.ts';

/** A pull request that a chat is about. */
export interface PullRequestCandidate {
  prNumber: number;
  title: string | null;
  url: string | null;
  /** Known only for pull requests that a run has opened. */
  state?: PullRequestState;
}

type Source = 'text' | 'node' | 'cloud';
/** `pull` is the repository and the number, however the address is written. Null without an address. */
type Sighting = PullRequestCandidate & { source: Source; pull: string | null };
type Contribution =
  { kind: 'cloud'; bcId: string; title: string } | { kind: 'static'; sightings: Sighting[] };

/** A run knows most of its pull request, and a chip more than a bare link. */
const PRIORITY: Record<Source, number> = { text: 0, node: 1, cloud: 2 };

const isPrNumber = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) > 0;

/** Null for an address that is no pull request on a known host. */
export function parsePullRequestUrl(text: string): { prNumber: number; url: string } | null {
  const url = URL.parse(text);
  if (url?.protocol !== 'https:' && url?.protocol !== 'http:') return null;
  const prNumber = parseCodebasePullUrl(text)?.prNumber ?? Number(parseGithubPullUrl(text)?.prNumber);
  return isPrNumber(prNumber) ? { prNumber, url: text } : null;
}

function sightingOf(source: Source, candidate: PullRequestCandidate): Sighting {
  const pull = parseCodebasePullUrl(candidate.url) ?? parseGithubPullUrl(candidate.url ?? '');
  return {
    ...candidate,
    source,
    pull: pull && [pull.owner, pull.repo, Number(pull.prNumber)].join('/').toLowerCase(),
  };
}

const textOrNull = (value: unknown): string | null =>
  typeof value === 'string' && value.trim() !== '' ? value : null;

const linksIn = (text: string): Sighting[] =>
  addressesInText(text).flatMap((link) => {
    const found = parsePullRequestUrl(link);
    return found ? sightingOf('text', { ...found, title: null }) : [];
  });

function sightingsInNode({ type, attrs, text, marks = [] }: RichTextNode): Sighting[] {
  if (type === 'prReference') {
    const prNumber = Number(attrs?.prNumber);
    if (!isPrNumber(prNumber)) return [];
    return [sightingOf('node', { prNumber, title: textOrNull(attrs?.title), url: textOrNull(attrs?.url) })];
  }
  if (type !== 'text') return [];
  const hrefs = marks.flatMap((mark) => (mark.type === 'link' ? (textOrNull(mark.attrs?.href) ?? []) : []));
  return [text ?? '', ...hrefs].flatMap(linksIn);
}

const contributions = new WeakMap<TranscriptEntry, Contribution | null>();

function contributionOf(entry: TranscriptEntry): Contribution | null {
  const known = contributions.get(entry);
  if (known !== undefined) return known;
  const launch = entry.kind === 'send-message' ? launchIn(entry) : null;
  const richText = entry.kind === 'message' ? entry.richText : undefined;
  const sightings = richText
    ? [...richTextNodesOf(parseRichTextDoc(richText))].flatMap(sightingsInNode)
    : linksIn(entryTextOf(entry) ?? '');
  const found: Contribution | null = launch
    ? { kind: 'cloud', ...launch }
    : sightings.length > 0
      ? { kind: 'static', sightings }
      : null;
  contributions.set(entry, found);
  return found;
}

const found = new WeakMap<object, WeakMap<object, PullRequestCandidate[]>>();

/** The pull requests of a chat, the newest first. */
export function pullRequestCandidatesOf(
  entries: readonly TranscriptEntry[],
  infos: readonly CloudAgentInfo[],
): PullRequestCandidate[] {
  const byInfos = found.get(entries) ?? new WeakMap<object, PullRequestCandidate[]>();
  found.set(entries, byInfos);
  const known = byInfos.get(infos);
  if (known) return known;

  const best: { pull: string | null; priority: number; candidate: PullRequestCandidate }[] = [];
  const offer = ({ source, pull, ...candidate }: Sighting) => {
    const priority = PRIORITY[source];
    // A mention without an address means the pull request of its number.
    const before = best.find((one) =>
      one.pull && pull ? one.pull === pull : one.candidate.prNumber === candidate.prNumber,
    );
    if (!before) best.push({ pull, priority, candidate });
    else if (priority > before.priority) Object.assign(before, { pull, priority, candidate });
  };
  for (const entry of entries.toReversed()) {
    const contribution = contributionOf(entry);
    if (contribution?.kind === 'static') contribution.sightings.forEach(offer);
    if (contribution?.kind !== 'cloud') continue;
    const info = infos.find(({ bcId }) => bcId === contribution.bcId);
    if (!info || !isPrNumber(info.prNumber)) continue;
    const { prNumber, prState: state } = info;
    const title = textOrNull(info.name) ?? textOrNull(contribution.title);
    offer(sightingOf('cloud', { prNumber, title, url: textOrNull(info.prUrl), state }));
  }
  const candidates = best.map(({ candidate }) => candidate);
  byInfos.set(infos, candidates);
  return candidates;
}
