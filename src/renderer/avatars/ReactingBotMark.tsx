import { type RefObject, useEffect, useState } from 'react';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { AvatarMark } from '../platform/app-kit/avatar/AvatarMark.tsx';
import type { BotCharacter } from '../platform/mascot/contactPhoto.ts';
import type { MascotEngine } from '../platform/mascot/engine/engine.ts';
import { prefersReducedMotion } from '../platform/motion/reducedMotion.ts';
import { takeReaction, useReactionCount } from './botReactions.ts';

/** Only an idle mark dozes; one that stayed happy would keep the page painting. */
const gladness = createDelayPolicy({ name: 'mascot-glad', delayMs: 4000 });

export interface ReactingBotMarkProps {
  agent: { id: string };
  character: BotCharacter;
  /** The Bot's photo. */
  dataUrl?: string | null;
  markRef: RefObject<MascotEngine | null>;
  sizePx: number;
  /** What the Bot is doing. Its work shows before its mood. */
  activity?: string | undefined;
}

/** The large mark of a Bot's details. It turns and jumps for joy when the Bot is changed. */
export function ReactingBotMark({
  agent,
  character,
  dataUrl,
  markRef,
  sizePx,
  activity = 'idle',
}: ReactingBotMarkProps) {
  const count = useReactionCount(agent.id);
  useEffect(() => {
    if (!takeReaction(agent.id, count) || prefersReducedMotion()) return;
    markRef.current?.poke('spin', { turns: 2 });
    markRef.current?.poke('bounce');
  }, [agent.id, count, markRef]);

  const [calmCount, setCalmCount] = useState(count);
  const isGlad = count !== calmCount;
  useEffect(() => {
    if (!isGlad) return;
    const calming = gladness.arm(() => setCalmCount(count));
    return () => calming.dispose();
  }, [isGlad, count]);

  return (
    <AvatarMark
      avatarKey={agent.id}
      shape={character.shape}
      color={character.color}
      photoUrl={dataUrl}
      fillPx={sizePx}
      state={activity === 'idle' && isGlad ? 'happy' : activity}
      markRef={markRef}
    />
  );
}
