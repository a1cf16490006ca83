import { parseDeepLinkUrl } from '../../../foundation/deeplink/appLinks.ts';
import {
  parseCodebasePullUrl,
  parseGithubPullUrl,
} from '../../../foundation/model/links/pullRequestLinks.ts';
import {
  extractCloudAgentLinkId,
  extractFilePath,
  extractMessageAddress,
  extractSharedBotId,
  extractSkillRefId,
} from '../../../foundation/model/links/referenceLinks.ts';
import { normalizeWebAddress } from '../../../foundation/model/links/webAddress.ts';

export type PrLink =
  { kind: 'stellun'; prNumber: number; canonicalStellunUrl: string } | { kind: 'github'; prNumber: number };

export type LinkChip =
  { kind: 'citation'; ordinal: number } | { kind: 'entity'; name: string; ticker: string };

export type ChipLinkKind =
  | { kind: 'deepLink'; href: string }
  | { kind: 'cloudAgent'; bcId: string }
  | { kind: 'skill'; workflowId: string }
  | { kind: 'messageRef'; address: string }
  | { kind: 'fileRef'; fileRef: string }
  | { kind: 'pr'; href: string; prLink: PrLink }
  | { kind: 'share'; href: string; agentId: string }
  | { kind: 'external' }
  | { kind: 'chip'; href: string; label: string; chip: LinkChip }
  | { kind: 'prose'; href: string };

function prLinkOf(href: string): PrLink | null {
  const portal = parseCodebasePullUrl(href);
  if (portal)
    return { kind: 'stellun', prNumber: portal.prNumber, canonicalStellunUrl: portal.canonicalStellunUrl };
  const prNumber = Number(parseGithubPullUrl(href)?.prNumber);
  return Number.isSafeInteger(prNumber) ? { kind: 'github', prNumber } : null;
}

/** "3" or "[3]" is a citation; "Acme ($ACME)" names a company by its ticker. */
function chipOf(label: string): LinkChip | null {
  const ordinal = /^(?:([1-9]\d{0,2})|\[([1-9]\d{0,2})\])$/.exec(label);
  if (ordinal) return { kind: 'citation', ordinal: Number(ordinal[1] ?? ordinal[2]) };
  const [, name, ticker] = /^(.{1,40}) \(\$([A-Z][A-Z.]{0,6})\)$/.exec(label) ?? [];
  return name && ticker ? { kind: 'entity', name, ticker } : null;
}

/** What a link is drawn as. The first kind that fits holds. */
export function classifyChipLink(href: string | undefined, text?: string): ChipLinkKind {
  if (href === undefined) return { kind: 'external' };
  if (parseDeepLinkUrl(href).ok) return { kind: 'deepLink', href };
  const bcId = extractCloudAgentLinkId(href);
  if (bcId) return { kind: 'cloudAgent', bcId };
  const workflowId = extractSkillRefId(href);
  if (workflowId) return { kind: 'skill', workflowId };
  const address = extractMessageAddress(href);
  if (address) return { kind: 'messageRef', address };
  const fileRef = extractFilePath(href);
  if (fileRef) return { kind: 'fileRef', fileRef };
  const prLink = prLinkOf(href);
  if (prLink) return { kind: 'pr', href, prLink };
  const agentId = extractSharedBotId(href);
  if (agentId) return { kind: 'share', href, agentId };

  const webAddress = normalizeWebAddress(href);
  if (webAddress === null) return { kind: 'external' };
  const label = text?.trim() ?? '';
  const chip = chipOf(label);
  return chip ? { kind: 'chip', href: webAddress, label, chip } : { kind: 'prose', href: webAddress };
}
