import { type RefObject, useEffect, useRef } from 'react';
import { AvatarMark } from '../platform/app-kit/avatar/AvatarMark.tsx';
import type { BotCharacter } from '../platform/mascot/contactPhoto.ts';
import type { MascotEngine } from '../platform/mascot/engine/engine.ts';
import { prefersReducedMotion } from '../platform/motion/reducedMotion.ts';
import { useReactionCount } from './botReactions.ts';
import './ReactingBotMark.css';

export interface ReactingBotMarkProps {
  agent: { id: string };
  character: BotCharacter;
  /** The Bot's photo. */
  dataUrl?: string | null;
  markRef: RefObject<MascotEngine | null>;
  sizePx: number;
}

/** The large mark of a Bot's details. It turns and jumps for joy when the Bot is changed. */
export function ReactingBotMark({ agent, character, dataUrl, markRef, sizePx }: ReactingBotMarkProps) {
  const count = useReactionCount(agent.id);
  // What happened before the mark came on screen is no news.
  const answered = useRef(count);
  useEffect(() => {
    if (count === answered.current) return;
    answered.current = count;
    if (prefersReducedMotion()) return;
    markRef.current?.poke('spin', { turns: 2 });
    markRef.current?.poke('bounce');
  }, [count, markRef]);

  return (
    <span className="tamb-reacting-mark" data-photo={dataUrl ? '' : undefined}>
      <AvatarMark
        avatarKey={agent.id}
        shape={character.shape}
        color={character.color}
        photoUrl={dataUrl}
        fillPx={sizePx}
        state={count > 0 ? 'happy' : 'idle'}
        markRef={markRef}
      />
    </span>
  );
}
