import { type RefObject, useEffect } from 'react';
import { AvatarMark } from '../platform/app-kit/avatar/AvatarMark.tsx';
import type { BotCharacter } from '../platform/mascot/contactPhoto.ts';
import type { MascotEngine } from '../platform/mascot/engine/engine.ts';
import { prefersReducedMotion } from '../platform/motion/reducedMotion.ts';
import { takeReaction, useReactionCount } from './botReactions.ts';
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
  useEffect(() => {
    if (!takeReaction(agent.id, count) || prefersReducedMotion()) return;
    markRef.current?.poke('spin', { turns: 2 });
    markRef.current?.poke('bounce');
  }, [agent.id, count, markRef]);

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
