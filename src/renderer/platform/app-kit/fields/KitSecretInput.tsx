import type { ElementProps } from '../text/KitText.tsx';
import { KitInput } from './KitInput.tsx';

const withStandIns = (secret: string) => secret.replaceAll('\n', '\u2028').replaceAll('\r', '\u2029');

export const secretIn = ({ value }: HTMLInputElement): string =>
  value.replaceAll('\u2028', '\n').replaceAll('\u2029', '\r');

/** For a field that isn't given its secret as a property. */
export function showSecret(input: HTMLInputElement, secret: string): void {
  input.value = withStandIns(secret);
}

interface KitSecretInputProps extends Omit<ElementProps<'input'>, 'type' | 'value' | 'onChange' | 'onPaste'> {
  secret?: string;
  onSecretChange(secret: string): void;
}

/**
 * A password field strips line breaks, which would spoil a key of several lines. So other characters stand for them
 * here, one for one, which nobody sees.
 */
export const KitSecretInput = ({ secret, onSecretChange, ...attributes }: KitSecretInputProps) => (
  <KitInput
    autoComplete="off"
    spellCheck={false}
    {...attributes}
    type="password"
    value={secret === undefined ? undefined : withStandIns(secret)}
    onChange={({ target }) => onSecretChange(secretIn(target))}
    onPaste={(event) => {
      const pasted = event.clipboardData.getData('text/plain');
      // The line break after a single line was only copied along.
      if (event.currentTarget.readOnly || !/[\r\n]+[^\r\n]/.test(pasted)) return;
      event.preventDefault();
      const input = event.currentTarget;
      const end = input.value.length;
      input.setRangeText(withStandIns(pasted), input.selectionStart ?? end, input.selectionEnd ?? end, 'end');
      onSecretChange(secretIn(input));
    }}
  />
);
