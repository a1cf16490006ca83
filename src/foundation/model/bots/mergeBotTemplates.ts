import { withoutAbsent } from '../../withoutAbsent.ts';
import type { BotTemplate, TemplateVisibility } from './botTemplate.ts';

// Copies of one template arrive from several reads, in any order. A merge that changes nothing gives back an
// object that its caller already holds, so that no view redraws.

interface Copies {
  current: BotTemplate | undefined;
  incoming: BotTemplate;
}

/** Lists are the same only as the same object. */
export const sameBotTemplate = (a: BotTemplate, b: BotTemplate): boolean =>
  (Object.keys({ ...a, ...b }) as (keyof BotTemplate)[]).every((field) => a[field] === b[field]);

/** Compares the times of the last change or, where those don't tell, the active versions. */
export function isStaleTemplateCopy({ current, incoming }: Copies): boolean {
  if (current?.shareId !== incoming.shareId) return false;
  const order =
    difference(incoming.updatedAtMs, current.updatedAtMs) ||
    difference(incoming.activeVersion, current.activeVersion);
  return order < 0;
}

/** Zero where either is unknown. */
const difference = (a: number | undefined, b: number | undefined) =>
  a === undefined || b === undefined ? 0 : a - b;

export const laterOf = (a: number | undefined, b: number | undefined): number | undefined =>
  a === undefined || b === undefined ? (a ?? b) : Math.max(a, b);

export const isActiveVersion = (version: number | undefined, activeVersion: number | undefined) =>
  version === undefined || activeVersion === undefined ? undefined : version === activeVersion;

/** The copy that a view opened with, completed by the one fetched for its version. */
export function mergeOpenedAndFetchedTemplate(copies: {
  opened: BotTemplate;
  fetched: BotTemplate;
}): BotTemplate {
  const { opened, fetched } = copies;
  const version = opened.version ?? fetched.version;
  const activeVersion = opened.activeVersion ?? fetched.activeVersion;
  return {
    ...opened,
    ...fetched,
    shareUrl: opened.shareUrl || fetched.shareUrl,
    ...withoutAbsent({
      version,
      activeVersion,
      published: opened.published ?? fetched.published,
      active: isActiveVersion(version, activeVersion),
    }),
  };
}

export function resolveTemplateVisibility({ current, incoming }: Copies): TemplateVisibility | undefined {
  if (current?.shareId !== incoming.shareId) return incoming.visibility;
  if (!current.visibility || !incoming.visibility) return incoming.visibility ?? current.visibility;
  if (isStaleTemplateCopy({ current, incoming })) return current.visibility;
  const order =
    difference(incoming.version, current.version) || difference(incoming.updatedAtMs, current.updatedAtMs);
  return order > 0 ? incoming.visibility : current.visibility;
}

/** The incoming copy, with the visibility that survives. */
export function mergeTemplateVisibility({ current, incoming }: Copies): BotTemplate {
  const visibility = resolveTemplateVisibility({ current, incoming });
  if (!visibility) return incoming;
  const isKept = current?.shareId === incoming.shareId && current.visibility === visibility;
  const updatedAtMs = isKept ? laterOf(current.updatedAtMs, incoming.updatedAtMs) : undefined;
  const merged = { ...incoming, visibility, ...withoutAbsent({ updatedAtMs }) };
  return sameBotTemplate(merged, incoming) ? incoming : merged;
}

const isNewerCopy = (current: BotTemplate, incoming: BotTemplate) =>
  (difference(current.version, incoming.version) || difference(current.updatedAtMs, incoming.updatedAtMs)) >
  0;

export function mergeBotTemplateCopies(current: BotTemplate, incoming: BotTemplate): BotTemplate {
  if (current === incoming) return current;
  const [older, newer] = isNewerCopy(current, incoming) ? [incoming, current] : [current, incoming];
  const merged: BotTemplate = {
    ...older,
    ...newer,
    name: newer.name || older.name,
    avatarShape: newer.avatarShape || older.avatarShape,
    avatarColor: newer.avatarColor || older.avatarColor,
    description: newer.description || older.description,
    shareId: incoming.shareId || current.shareId,
    shareUrl: incoming.shareUrl || current.shareUrl,
    ...withoutAbsent({
      activeVersion: incoming.activeVersion ?? current.activeVersion,
      visibility: incoming.visibility ?? current.visibility,
      sourceAgentId: incoming.sourceAgentId ?? current.sourceAgentId,
    }),
  };
  return [incoming, current].find((held) => sameBotTemplate(held, merged)) ?? merged;
}
