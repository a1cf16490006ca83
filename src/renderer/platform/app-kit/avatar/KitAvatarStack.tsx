import type { CSSProperties } from 'react';
import { KitAvatar } from './KitAvatar.tsx';
import './KitAvatarStack.css';

export interface StackParticipant {
  initials: string;
  src?: string | null;
  tint?: string;
  color?: string;
  isPerson?: boolean;
}

/** Several people side by side, each a little over the one before. */
export const KitAvatarStack = ({
  participants,
  sizePx,
}: {
  participants: readonly StackParticipant[];
  sizePx: number;
}) => (
  <span className="tamb-kit-avatar-stack" style={{ '--size': `${sizePx}px` } as CSSProperties}>
    {participants.map(({ isPerson = true, ...picture }, index) => (
      <KitAvatar key={index} {...picture} sizePx={sizePx} shape={isPerson ? 'round' : 'square'} />
    ))}
  </span>
);
