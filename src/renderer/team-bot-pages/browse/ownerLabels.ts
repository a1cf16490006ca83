import type { AgentRow } from '../../client/roster/agentRow.ts';

type OwnedBot = Pick<AgentRow, 'viewerIsOwner' | 'ownerDisplayName'>;

/** Who shares a Bot; `you` for the user's own. Null where nothing says whose it is. */
export type OwnerLabel = { kind: 'you' } | { kind: 'named'; name: string } | null;

function ownerLabelOf({ viewerIsOwner, ownerDisplayName }: OwnedBot): OwnerLabel {
  if (viewerIsOwner === undefined) return null;
  if (viewerIsOwner) return { kind: 'you' };
  const name = ownerDisplayName?.trim();
  return name ? { kind: 'named', name } : null;
}

/** The first name, and the first letter of the last. */
export function shortOwnerLabelOf(bot: OwnedBot): OwnerLabel {
  const label = ownerLabelOf(bot);
  if (label?.kind !== 'named') return label;
  const [first = '', ...others] = label.name.normalize('NFC').split(/\p{White_Space}+/u);
  const last = others.findLast((word) => /^\p{L}/u.test(word));
  return { kind: 'named', name: last ? `${first} ${Array.from(last)[0]}` : first };
}
