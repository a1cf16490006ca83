import type { ReactNode } from 'react';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import './grid.css';

interface PluginsGroupProps {
  title: string;
  titleId: string;
  action?: ReactNode;
  children: ReactNode;
}

export const PluginsGroup = ({ title, titleId, action, children }: PluginsGroupProps) => (
  <section className="tamb-plugins__group" aria-labelledby={titleId}>
    <header>
      <h2 id={titleId}>{title}</h2>
      {action}
    </header>
    {children}
  </section>
);

export const PluginsGroupAction = ({ label, onAction }: { label: string; onAction(): void }) => (
  <button type="button" className="tamb-plugins__group-action" onClick={onAction}>
    {label}
  </button>
);

interface PluginsGridProps {
  labelledBy: string;
  isFullWidth?: boolean;
  /** The user has turned to the list, by pointer or keyboard. */
  onEngage?: () => void;
  children: ReactNode;
}

export const PluginsGrid = ({ labelledBy, isFullWidth = false, onEngage, children }: PluginsGridProps) => (
  <ul
    className="tamb-plugins__grid"
    aria-labelledby={labelledBy}
    data-full-width={isFullWidth || undefined}
    onFocus={onEngage}
    onPointerDown={onEngage}
    onPointerEnter={onEngage}
  >
    {children}
  </ul>
);

export const PluginsRowPlaceholder = () => (
  <li className="tamb-plugins-row-placeholder" aria-hidden>
    <i />
  </li>
);

export const PluginsShowAll = ({ hiddenLabel, onShowAll }: { hiddenLabel: string; onShowAll(): void }) => (
  <Button variant="ghost" size="sm" className="tamb-plugins__show-all" onClick={onShowAll}>
    {hiddenLabel}
  </Button>
);
