import type { ReactNode } from 'react';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './request.css';
import { visibleLineOf } from './visibleText.ts';

const ICONS = {
  granted: 'check-circle',
  refused: 'x',
  closed: 'minus-circle',
  waiting: 'clock',
  failed: 'exclamation-circle',
} as const;

export type SettledOutcome = keyof typeof ICONS;

export interface SettledLineProps {
  outcome: SettledOutcome;
  /** How it ended: "Allowed once". */
  label: string;
  /**
   * What it was about, cut to fit the line. Hidden characters are made visible in a text, but not in an element, where
   * they are meant.
   */
  detail?: ReactNode;
  /** The whole request, shown when the line is unfolded. */
  children?: ReactNode;
}

/** What is left of a request that needs nothing of the viewer. */
export function SettledLine({ outcome, label, detail, children }: SettledLineProps) {
  const line = (
    <>
      <Icon name={ICONS[outcome]} size="sm" aria-hidden />
      <span className="tamb-settled__label">{label}</span>{' '}
      {detail && (
        <bdi className="tamb-settled__detail">
          {typeof detail === 'string' ? visibleLineOf(detail) : detail}
        </bdi>
      )}
    </>
  );
  if (!children)
    return (
      <p className="tamb-settled" data-outcome={outcome} data-find-skip="card">
        {line}
      </p>
    );
  return (
    <details className="tamb-settled-details" data-find-skip="card">
      <summary className="tamb-settled" data-outcome={outcome}>
        {line}
        <Icon name="chevron-down" size="xs" className="tamb-settled__chevron" aria-hidden />
      </summary>
      <div className="tamb-settled-details__body">{children}</div>
    </details>
  );
}
