import { classNames } from '../classNames.ts';

export interface FieldLook {
  variant?: 'outline' | 'filled';
  size?: 'sm' | 'md' | 'md-lg' | 'lg';
  /** How the field shows that it has the focus, or its popup is open. */
  focusEffect?: 'border' | 'ring';
  error?: boolean | undefined;
  pill?: boolean;
}

/** The row that people type into or choose from. */
export const comboboxFieldVariants = ({
  variant = 'outline',
  size = 'md',
  focusEffect = 'border',
  error = false,
  pill = false,
}: FieldLook = {}) =>
  classNames(
    'zellds-field',
    `zellds-field--${variant}`,
    `zellds-field--${size}`,
    `zellds-field--${focusEffect}`,
    error && 'zellds-field--error',
    pill && 'zellds-field--pill',
  );

/** What both triggers take. */
export type TriggerLook = Pick<FieldLook, 'variant' | 'size' | 'focusEffect'>;

/** The distance of a list that opens beside its trigger. */
export const listOffset = 8;
