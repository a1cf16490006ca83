import { useEffect, useRef } from 'react';
import type { BotTemplate } from '../../../foundation/model/bots/botTemplate.ts';
import { avatarColorOf, avatarShapeOf } from '../../../foundation/model/bots/botLooks.ts';
import { BotMascot } from '../../platform/mascot/BotMascot.tsx';
import { themeInk } from '../../platform/mascot/design/colors.ts';
import type { MascotEngine } from '../../platform/mascot/engine/engine.ts';

interface TemplateMarkProps {
  template: BotTemplate;
  isCompact?: boolean;
  /** A live mark follows the pointer. */
  isMarkLive?: boolean;
  /** Each change spins a live mark. */
  spinSignal?: number;
  markState?: string;
}

export function TemplateMark(props: TemplateMarkProps) {
  const { template, isCompact = false, isMarkLive = false, spinSignal = 0, markState = 'idle' } = props;
  const mark = useRef<MascotEngine>(null);
  useEffect(() => {
    if (spinSignal > 0) mark.current?.poke('spin');
  }, [spinSignal]);
  const character = { ...template, id: template.shareId };
  return (
    <BotMascot
      ref={mark}
      body={avatarShapeOf(character)}
      appearance={{ ink: themeInk(avatarColorOf(character)), cutout: false }}
      size={isCompact ? 36 : 72}
      state={markState}
      isStatic={!isMarkLive}
      isFollowingPointer={isMarkLive}
    />
  );
}
