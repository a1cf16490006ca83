import { useTexts } from '../../messages/useTranslate.ts';
import { composeStyle, type RootStyle } from '../../ui-kit/styling/composeStyle.ts';
import './KitCharacterCount.css';
import { KitText } from '../text/KitText.tsx';
import { text } from '../messages.ts';

export interface KitCharacterCountProps {
  /** For the field's `aria-describedby`. */
  id?: string;
  description: string;
  maxLength: number;
  isTooLong: boolean;
  style?: RootStyle;
}

export function KitCharacterCount({ id, description, maxLength, isTooLong, style }: KitCharacterCountProps) {
  const { locale, say } = useTexts();
  const numbers = new Intl.NumberFormat(locale);
  return (
    <span id={id} {...composeStyle({ rootClass: 'tamb-kit-character-count', styles: style })}>
      {isTooLong && (
        <KitText level="body2" color="red">
          {say(text.tooLong)}
        </KitText>
      )}
      <KitText level="body2" color={isTooLong ? 'red' : 'tertiary'} numeric>
        {`${numbers.format(description.trim().length)}/${numbers.format(maxLength)}`}
      </KitText>
    </span>
  );
}
