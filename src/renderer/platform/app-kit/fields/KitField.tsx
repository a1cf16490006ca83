import { type ReactNode, useId } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { KitText } from '../text/KitText.tsx';
import './KitField.css';
import { text } from './messages.ts';

/** What ties a control to its label, its hint and its error. */
export interface FieldControl {
  id: string;
  required: boolean | undefined;
  'aria-describedby': string | undefined;
  'aria-invalid': true | undefined;
}

export interface KitFieldProps {
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  isRequired?: boolean;
  /** Which fields carry a mark: those that may stay empty, or those that may not. */
  requirementMarker?: 'optional' | 'asterisk' | 'none';
  /** "row" puts the control beside its label. */
  layout?: 'stack' | 'row';
  children: (control: FieldControl) => ReactNode;
}

export function KitField({
  label,
  hint,
  error,
  isRequired = false,
  requirementMarker = 'none',
  layout = 'stack',
  children,
}: KitFieldProps) {
  const say = useTranslate();
  const id = useId();
  const note = error ?? hint;
  return (
    <div className="tamb-kit-field" data-layout={layout}>
      <KitText as="label" htmlFor={id} level="label" weight="medium" color="secondary">
        {label}
        {requirementMarker === 'asterisk' && isRequired && <span aria-hidden> *</span>}
        {requirementMarker === 'optional' && !isRequired && (
          <KitText level="label" color="tertiary">
            {` ${say(text.optional)}`}
          </KitText>
        )}
      </KitText>
      {children({
        id,
        required: isRequired || undefined,
        'aria-describedby': note ? `${id}-note` : undefined,
        'aria-invalid': error ? true : undefined,
      })}
      {note && (
        <KitText
          id={`${id}-note`}
          level="label"
          color={error ? 'red' : 'tertiary'}
          className="tamb-kit-field__note"
        >
          {note}
        </KitText>
      )}
    </div>
  );
}
