import type { ReactNode } from 'react';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export interface ComputerSummaryRowProps {
  summary: ReactNode;
  detail?: ReactNode;
  disclosure?: { isExpanded: boolean; onOpen(): void };
}

export const ComputerSummaryRow = ({ summary, detail, disclosure }: ComputerSummaryRowProps) => (
  <InfoPaneRow
    lead={<Icon name="laptop" />}
    title={useTranslate()(text.computer)}
    meta={detail}
    accessory={
      <KitText level="label" color="secondary">
        {summary}
      </KitText>
    }
    {...(disclosure && { end: 'chevron', ...disclosure })}
  />
);
