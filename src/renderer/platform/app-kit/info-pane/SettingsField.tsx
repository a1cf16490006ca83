import type { ReactNode } from 'react';
import { KitText } from '../text/KitText.tsx';
import './infoPane.css';
import { InfoPaneRow } from './InfoPaneRow.tsx';

export interface SettingsFieldCardProps {
  label: string;
  /** The control takes its accessible name from it. */
  labelId: string;
  description?: ReactNode;
  children: ReactNode;
}

const SettingsFieldCard = ({ label, labelId, description, children }: SettingsFieldCardProps) => (
  <div className="tamb-info-field">
    <span className="tamb-info-row__text">
      <KitText id={labelId} level="body1" weight="medium">
        {label}
      </KitText>
      {description && (
        <KitText level="label" color="secondary">
          {description}
        </KitText>
      )}
    </span>
    {children}
  </div>
);

export function SettingsField({ layout, ...field }: SettingsFieldCardProps & { layout: 'card' | 'pane' }) {
  if (layout === 'card') return <SettingsFieldCard {...field} />;
  const title = <span id={field.labelId}>{field.label}</span>;
  return (
    <InfoPaneRow
      leadSlot="none"
      wrap="meta"
      title={title}
      meta={field.description}
      trailing={<span className="tamb-info-field__control">{field.children}</span>}
    />
  );
}
