import { type CSSProperties, useMemo } from 'react';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import { AvatarMark } from './AvatarMark.tsx';
import { avatarColorOf, avatarShapeOf } from '../../../../foundation/model/bots/botLooks.ts';
import './GroupPicture.css';
import { type GroupSlot, groupSlots } from './groupLayout.ts';
import { KitAvatar } from './KitAvatar.tsx';
import { holeCutoutMaskUrl } from './masks.ts';
import { type GroupParticipant, silhouetteOf } from './participants.ts';

const gapPx = 2;

export interface GroupPictureProps {
  participants: readonly GroupParticipant[];
  sizePx: number;
  className?: string;
  style?: CSSProperties | undefined;
}

/** The members of a group in one picture. Where one lies over another, a transparent gap separates them. */
export function GroupPicture({ participants, sizePx, className, style }: GroupPictureProps) {
  const cells = useMemo(() => cellsOf(participants, sizePx), [participants, sizePx]);
  return (
    <span
      {...composeStyle({
        rootClass: 'tamb-group-mark',
        styles: { width: sizePx, height: sizePx },
        className,
        style,
      })}
      aria-hidden
    >
      {cells.map(({ participant, slot, mask }, place) => (
        <span
          // Two people may have one name, and no id.
          key={place}
          style={{ left: slot.x, top: slot.y, width: slot.size, height: slot.size, maskImage: mask }}
        >
          <Participant participant={participant} sizePx={slot.size} />
        </span>
      ))}
    </span>
  );
}

function Participant({ participant, sizePx }: { participant: GroupParticipant; sizePx: number }) {
  switch (participant.kind) {
    case 'picture':
      return <KitAvatar src={participant.src} sizePx={sizePx} />;
    case 'person':
      return <KitAvatar src={participant.src} initials={participant.initials} sizePx={sizePx} />;
    case 'bot':
      return (
        <AvatarMark
          avatarKey={participant.id}
          shape={avatarShapeOf(participant)}
          color={avatarColorOf(participant)}
          photoUrl={participant.avatarUrl}
          fillPx={sizePx}
        />
      );
  }
}

function cellsOf(participants: readonly GroupParticipant[], sizePx: number) {
  const slots = groupSlots(participants.length, sizePx);
  return slots.map((slot, index) => {
    const participant = participants[index]!;
    const holes = slots.flatMap((above, place) =>
      place > index && overlap(slot, above) ? [holeFor(participants[place]!, above, slot)] : [],
    );
    return {
      participant,
      slot,
      mask: holes.length > 0 ? holeCutoutMaskUrl({ size: slot.size, holes }) : undefined,
    };
  });
}

const overlap = (one: GroupSlot, other: GroupSlot) =>
  Math.max(one.x, other.x) < Math.min(one.x + one.size, other.x + other.size) &&
  Math.max(one.y, other.y) < Math.min(one.y + one.size, other.y + other.size);

/** Where `above` lies in the box of `below`. */
function holeFor(participant: GroupParticipant, above: GroupSlot, below: GroupSlot) {
  const { size } = above;
  const half = size / 2;
  const circle = `<circle cx="${half}" cy="${half}" r="${half + gapPx}" fill="#000"/>`;
  const cutout = silhouetteOf(participant, size, gapPx) ?? circle;
  return { x: above.x - below.x, y: above.y - below.y, width: size, height: size, cutout };
}
