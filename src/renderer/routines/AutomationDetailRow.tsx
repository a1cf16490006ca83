import type { ReactNode, Ref } from 'react';
import { CopyTextButton } from '../platform/app-kit/buttons/copyButtons.tsx';
import { KitText } from '../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export interface AutomationDetailRowProps {
  label: string;
  hint?: string;
  /** What its button copies. That may be more than the row shows. */
  copied?: string | null;
  ref?: Ref<HTMLDivElement> | undefined;
  children: ReactNode;
}

export function AutomationDetailRow({ label, hint, copied, ref, children }: AutomationDetailRowProps) {
  const say = useTranslate();
  return (
    <div ref={ref} role="group" aria-label={label} className="tamb-routine-detail__row">
      <KitText as="p" level="label" color="tertiary">
        {label}
      </KitText>
      <div className="tamb-routine-detail__value">
        <KitText as="div" level="body2">
          {children}
        </KitText>
        {copied && <CopyTextButton text={copied} label={say(text.copyOf, { label })} />}
      </div>
      {hint && (
        <KitText as="p" level="label" color="tertiary">
          {hint}
        </KitText>
      )}
    </div>
  );
}
