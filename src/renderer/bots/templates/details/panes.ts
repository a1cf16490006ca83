import type { BotTemplate } from '../../../../foundation/model/bots/botTemplate.ts';

const SECTIONS = ['context', 'routines', 'integrations'] as const;
export type Section = (typeof SECTIONS)[number];

/** A page of the details. An item is known by its index in its list, which never changes within a version. */
export type DetailsPane =
  { kind: Section | 'settings' } | { kind: 'memory' | 'skill' | 'routine'; key: number };

export const paneKeyOf = (pane: DetailsPane): string =>
  'key' in pane ? `${pane.kind}:${pane.key}` : pane.kind;

export function sectionsOf({ instructions, memory, skills, routines, plugins }: BotTemplate): Section[] {
  const sizes = {
    context: instructions?.length || memory?.length || skills?.length,
    routines: routines?.length,
    integrations: plugins?.length,
  };
  return SECTIONS.filter((section) => sizes[section]);
}

interface ReturnPlaces {
  incoming: HTMLElement;
  back: HTMLElement | null;
  title: HTMLElement | null;
  fallback: HTMLElement;
}

/** `target`: the key of the page that was left, if a row had opened it. */
export function focusTargetOnReturn(
  target: string | null,
  { incoming, back, title, fallback }: ReturnPlaces,
): HTMLElement {
  const rows = [...incoming.querySelectorAll<HTMLElement>('[data-details-pane]')];
  return rows.find(({ dataset }) => dataset.detailsPane === target) ?? back ?? title ?? fallback;
}
