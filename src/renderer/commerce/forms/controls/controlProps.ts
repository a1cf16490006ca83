/** What every control of a field takes. */
export interface ControlProps {
  id?: string;
  value: string;
  placeholder?: string;
  disabled: boolean;
  'aria-required'?: boolean;
  'aria-invalid'?: true;
  'aria-describedby'?: string;
  onChange(value: string): void;
}
