import type { ReactNode } from 'react';
import { InputGroup } from '../fields/InputGroup.tsx';
import './InputRow.css';

export interface InputRowProps {
  /** Tells the fields of one kind of popup from those of another. */
  scope: 'menu-input' | 'menu-filter-input' | 'search-menu-input';
  leading?: ReactNode;
  trailing?: ReactNode;
  /** The field. */
  children: ReactNode;
}

/** A field that stands among rows, and so has no box of its own. */
export const InputRow = ({ scope, leading, trailing, children }: InputRowProps) => (
  <div className="ui-input-row" data-component={`${scope}-row`}>
    <InputGroup.Root variant="unfilled">
      {leading && <span data-component={`${scope}-leading`}>{leading}</span>}
      {children}
      {trailing}
    </InputGroup.Root>
  </div>
);
