import {
  type AvatarShape,
  allAvatarShapes,
  standardAvatarShapes,
} from '../../foundation/model/bots/avatarShapes.ts';
import { avatarColorOf, avatarShapeOf, defaultColorOf } from '../../foundation/model/bots/botLooks.ts';
import { KitCharacterPicker } from '../platform/app-kit/avatar/KitCharacterPicker.tsx';
import type { AvatarAgent } from './avatarClient.ts';

export interface Character {
  avatarShape?: string;
  avatarColor?: string;
}

export interface AgentCharacterPickerProps {
  agent: AvatarAgent;
  character: { commitCharacter: (change: Character) => void };
  /** What was chosen and isn't saved yet. */
  staged: Character;
  isCharacterActive: boolean;
  /** When not empty, only these are offered. */
  limitedShapes?: readonly AvatarShape[];
  /** The seasonal shape is offered too. */
  isSeasonal?: boolean;
}

export function AgentCharacterPicker({
  agent,
  character,
  staged,
  isCharacterActive,
  limitedShapes = [],
  isSeasonal = false,
}: AgentCharacterPickerProps) {
  const present = {
    id: agent.id,
    avatarShape: staged.avatarShape ?? agent.avatarShape,
    avatarColor: staged.avatarColor ?? agent.avatarColor,
  };
  const offered = isSeasonal ? allAvatarShapes : standardAvatarShapes;
  return (
    <KitCharacterPicker
      shapes={limitedShapes.length > 0 ? limitedShapes : offered}
      shape={avatarShapeOf(present)}
      color={avatarColorOf(present)}
      isActive={isCharacterActive}
      onColor={(avatarColor) => character.commitCharacter({ avatarColor })}
      onShape={(avatarShape) => {
        const avatarColor = defaultColorOf(avatarShape);
        character.commitCharacter(avatarColor ? { avatarShape, avatarColor } : { avatarShape });
      }}
    />
  );
}
