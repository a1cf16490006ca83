import type { ReactNode } from 'react';
import type { SettingsAnchorId } from '../../../foundation/deeplink/settingsAnchors.ts';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { useSettingsAnchor } from '../../settings-rows/SettingsFocusFrame.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';

export interface UsageRowProps {
  anchorId?: SettingsAnchorId | null;
  aliasAnchorIds?: readonly SettingsAnchorId[];
  label: ReactNode;
  description?: ReactNode;
  /** Stands below the description. */
  note?: { isError: boolean; text: string } | null;
  children?: ReactNode;
}

export function UsageRow({
  anchorId,
  aliasAnchorIds = [],
  label,
  description,
  note,
  children,
}: UsageRowProps) {
  const words = (description || note) && (
    <>
      {description}
      {note && (
        <span
          className="tamb-usage-note"
          data-error={note.isError || undefined}
          role={note.isError ? 'alert' : 'status'}
        >
          {note.text}
        </span>
      )}
    </>
  );
  const row = anchorId ? (
    <SettingCard anchorId={anchorId} label={label} description={words}>
      {children}
    </SettingCard>
  ) : (
    <SettingLine label={label} description={words}>
      {children}
    </SettingLine>
  );
  return aliasAnchorIds.reduce((inner, alias) => <Alias anchorId={alias}>{inner}</Alias>, row);
}

/** Links to another setting lead here too. */
const Alias = ({ anchorId, children }: { anchorId: SettingsAnchorId; children: ReactNode }) => (
  <div {...useSettingsAnchor(anchorId)} className="tamb-usage-alias">
    {children}
  </div>
);
