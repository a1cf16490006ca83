import { mascotBodyOutlinePath } from '../../mascot/stillMascot.ts';
import { avatarShapeOf, type CharacterRecord } from '../../../../foundation/model/bots/botLooks.ts';

/** One member of a group's picture. */
export type GroupParticipant =
  | { kind: 'picture'; src: string }
  | { kind: 'person'; id: string; src?: string | null | undefined; initials: string }
  | ({ kind: 'bot'; avatarUrl?: string | null | undefined } & CharacterRecord);

/** Bots without a photo have a shape of their own; all others are round. */
export const silhouetteOf = (
  participant: GroupParticipant,
  sizePx: number,
  inflate: number,
): string | undefined =>
  participant.kind === 'bot' && !participant.avatarUrl
    ? mascotBodyOutlinePath(avatarShapeOf(participant), sizePx, { inflate, paint: '#000' })
    : undefined;
