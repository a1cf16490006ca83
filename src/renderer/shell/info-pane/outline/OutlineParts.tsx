import type { ComponentPropsWithRef } from 'react';
import { InfoPaneTabs } from '../../../platform/app-kit/info-pane/InfoPaneTabs.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';

export interface OutlineDetailSectionProps extends Pick<ComponentPropsWithRef<'section'>, 'ref' | 'style'> {
  label?: string;
  text: string;
}

export const OutlineDetailSection = ({ label, text, ...section }: OutlineDetailSectionProps) => (
  <section {...section} className="tamb-outline-item__detail-section">
    {label && (
      <KitText level="label" weight="medium" color="tertiary" className="tamb-outline-item__detail-label">
        {label}
      </KitText>
    )}
    <pre className="tamb-outline-item__detail-text" dir="auto">
      {text}
    </pre>
  </section>
);

export interface OutlinePanelTabsProps {
  label: string;
  tabs: readonly { id: string; label: string; status?: 'running' | 'done' | 'failed' }[];
  selectedId: string;
  idPrefix: string;
  panelId: string;
  onSelect(id: string): void;
}

export const OutlinePanelTabs = ({
  label,
  tabs,
  selectedId,
  idPrefix,
  panelId,
  onSelect,
}: OutlinePanelTabsProps) =>
  tabs.length > 1 && (
    <InfoPaneTabs
      className="tamb-outline-panel__tabs"
      {...{ label, onSelect }}
      value={selectedId}
      tabs={tabs.map((tab) => ({
        value: tab.id,
        tabId: `${idPrefix}-${tab.id}`,
        panelId,
        label: (
          <>
            {tab.status && (
              <span className="tamb-outline-panel__status" data-status={tab.status} aria-hidden />
            )}
            {tab.label}
          </>
        ),
      }))}
    />
  );
