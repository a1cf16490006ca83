import { type FocusEvent, type KeyboardEvent, useEffect, useId, useRef, useState } from 'react';
import { selectOnEntry } from '../../../foundation/page/selectOnEntry.ts';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';

export interface LinkEditorFieldProps {
  initialHref: string;
  /** False for an address that isn't taken: the field stays. */
  onSubmit(href: string): boolean;
  onCancel(refocusEditor: boolean): void;
}

/** Ends once: whatever follows, such as the loss of the focus, is ignored. */
export function LinkEditorField({ initialHref, onSubmit, onCancel }: LinkEditorFieldProps) {
  const say = useTranslate();
  const field = useRef<HTMLInputElement>(null);
  const hasEnded = useRef(false);
  const [isRefused, setRefused] = useState(false);
  const refusalId = useId();
  useEffect(() => field.current?.focus(), []);
  const end = (how: () => void) => {
    if (hasEnded.current) return;
    hasEnded.current = true;
    how();
  };
  const submit = () =>
    end(() => {
      if (onSubmit(field.current?.value ?? '')) return;
      hasEnded.current = false;
      setRefused(true);
    });
  const onKeyDown = (event: KeyboardEvent) => {
    if (isComposingKey(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.key === 'Enter') submit();
    else end(() => onCancel(true));
  };
  const onBlur = ({ currentTarget, relatedTarget }: FocusEvent) => {
    // A glance at another window, such as for the address, doesn't end it.
    if (!currentTarget.contains(relatedTarget ?? document.activeElement)) end(() => onCancel(false));
  };
  return (
    <div className="tamb-link-field" onBlur={onBlur}>
      <Icon name="link" size="sm" />
      <KitInput
        ref={field}
        defaultValue={initialHref}
        placeholder={say(text.linkPlaceholder)}
        aria-label={say(text.linkUrl)}
        aria-invalid={isRefused || undefined}
        aria-describedby={isRefused ? refusalId : undefined}
        spellCheck={false}
        onChange={() => setRefused(false)}
        {...selectOnEntry}
        onKeyDown={onKeyDown}
      />
      <IconButton
        variant="ghost"
        size="sm"
        icon="check"
        aria-label={say(text.applyLink)}
        // The field keeps the focus until the click.
        onMouseDown={(event) => event.preventDefault()}
        onClick={submit}
      />
      {isRefused && (
        <KitText id={refusalId} level="label" color="secondary" role="alert">
          {say(text.linkRefused)}
        </KitText>
      )}
    </div>
  );
}
