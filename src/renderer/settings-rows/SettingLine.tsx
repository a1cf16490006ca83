import type { ReactNode } from 'react';
import './settingsRows.css';

export interface SettingLineProps {
  label?: ReactNode;
  description?: ReactNode;
  /** Why the setting couldn't be saved, shown in place of the description. */
  failure?: ReactNode;
  children?: ReactNode;
}

/** Looks like a `SettingCard`, for what no link leads to: a notice, or an entry of a list. */
export const SettingLine = ({ label, description, failure, children }: SettingLineProps) => (
  <div className="tamb-setting-card">
    <div className="tamb-setting-card__words">
      {label && <div>{label}</div>}
      {failure ? <p role="alert">{failure}</p> : description && <p>{description}</p>}
    </div>
    {children && <div className="tamb-setting-card__control">{children}</div>}
  </div>
);
