import { type AvatarColor, avatarColors } from './avatarColors.ts';
import { type AvatarShape, isAvatarShape, plainAvatarShapes, seasonalAvatarShape } from './avatarShapes.ts';

/** What determines a Bot's looks. */
export interface CharacterRecord {
  id: string;
  avatarShape?: string | null | undefined;
  avatarColor?: string | null | undefined;
}

/** A Bot that has chosen no looks, or some that this version doesn't know, still looks the same everywhere. */
export const avatarShapeOf = ({ id, avatarShape }: CharacterRecord): AvatarShape =>
  isAvatarShape(avatarShape) ? avatarShape : pick(plainAvatarShapes, id);

export const avatarColorOf = ({ id, avatarColor }: CharacterRecord): AvatarColor =>
  avatarColors.find((color) => color === avatarColor) ?? pick(avatarColors, id);

/** The colour that comes with a shape, where one does. */
export const defaultColorOf = (shape: AvatarShape): AvatarColor | undefined =>
  shape === seasonalAvatarShape.shape ? seasonalAvatarShape.pickerColor : undefined;

function pick<T>(choices: readonly T[], id: string): T {
  let hash = 0;
  for (const character of id) hash = (hash * 31 + character.codePointAt(0)!) >>> 0;
  return choices[hash % choices.length]!;
}
