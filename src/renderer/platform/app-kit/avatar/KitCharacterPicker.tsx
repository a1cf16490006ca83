import { type CSSProperties, type ReactNode, useId } from 'react';
import type { AvatarShape } from '../../../../foundation/model/bots/avatarShapes.ts';
import { useTranslate } from '../../messages/useTranslate.ts';
import { type BotColor, botColors, themeInk } from '../../mascot/design/colors.ts';
import { KitText } from '../text/KitText.tsx';
import { AvatarMark } from './AvatarMark.tsx';
import './KitCharacterPicker.css';
import { defaultColorOf } from '../../../../foundation/model/bots/botLooks.ts';
import { text } from './messages.ts';

export interface KitCharacterPickerProps {
  shapes: readonly AvatarShape[];
  shape: AvatarShape;
  color: BotColor;
  /** The Bot wears its character, not a photo. */
  isActive?: boolean;
  onShape: (shape: AvatarShape) => void;
  onColor: (color: BotColor) => void;
}

export function KitCharacterPicker({
  shapes,
  shape,
  color,
  isActive = true,
  onShape,
  onColor,
}: KitCharacterPickerProps) {
  const say = useTranslate();
  return (
    <div className="tamb-character">
      <Choices
        label={say(text.shape)}
        choices={shapes}
        chosen={isActive ? shape : null}
        nameOf={(choice) => say(text[choice])}
        onChoose={onShape}
        draw={(choice) => (
          <AvatarMark avatarKey={choice} shape={choice} color={defaultColorOf(choice) ?? color} fillPx={30} />
        )}
      />
      <Choices
        label={say(text.color)}
        choices={botColors}
        chosen={isActive ? color : null}
        nameOf={(choice) => say(text[choice])}
        onChoose={onColor}
        draw={(choice) => (
          <span className="tamb-swatch" style={{ '--swatch': themeInk(choice) } as CSSProperties} />
        )}
      />
    </div>
  );
}

interface ChoicesProps<Choice extends string> {
  label: string;
  choices: readonly Choice[];
  chosen: Choice | null;
  nameOf: (choice: Choice) => string;
  onChoose: (choice: Choice) => void;
  draw: (choice: Choice) => ReactNode;
}

function Choices<Choice extends string>({
  label,
  choices,
  chosen,
  nameOf,
  onChoose,
  draw,
}: ChoicesProps<Choice>) {
  const id = useId();
  return (
    <div role="radiogroup" aria-labelledby={id}>
      <KitText id={id} as="div" level="label" weight="medium" color="secondary">
        {label}
      </KitText>
      <div className="tamb-character__row">
        {choices.map((choice) => (
          <label key={choice} title={nameOf(choice)}>
            <input
              type="radio"
              name={id}
              aria-label={nameOf(choice)}
              checked={choice === chosen}
              onChange={() => onChoose(choice)}
            />
            {draw(choice)}
          </label>
        ))}
      </div>
    </div>
  );
}
