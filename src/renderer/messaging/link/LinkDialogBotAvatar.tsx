import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import { AvatarMark } from '../../platform/app-kit/avatar/AvatarMark.tsx';
import { avatarColorOf, avatarShapeOf } from '../../../foundation/model/bots/botLooks.ts';
import type { TextedBot } from './useTextedBot.ts';

const SIZE_PX = 64;

/** The Bot that is about to be texted, or any Bot. Its eyes follow the steps. */
export function LinkDialogBotAvatar({ bot, state }: { bot: TextedBot | null; state: string }) {
  if (bot?.avatarDataUrl || bot?.avatarPhoto) return <AgentAvatar agent={bot} fillPx={SIZE_PX} />;
  return (
    <AvatarMark
      avatarKey={bot?.id ?? 'texting'}
      shape={bot ? avatarShapeOf(bot) : 'blob'}
      color={bot ? avatarColorOf(bot) : 'blue'}
      fillPx={SIZE_PX}
      state={state}
    />
  );
}
