import type { ReactNode } from 'react';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { ConnectorIcon } from '../card/ConnectorIcon.tsx';
import './mcpApp.css';

export interface McpAppFrameHeaderProps {
  connector: { name: string } & Partial<Pick<McpServerSummary, 'logoUrl' | 'url'>>;
  children: ReactNode;
}

/** Says whose app this is, which otherwise looks like a part of the conversation. */
export const McpAppFrameHeader = ({
  connector: { name, logoUrl, url },
  children,
}: McpAppFrameHeaderProps) => (
  <>
    <header className="tamb-mcp-app__header">
      <ConnectorIcon name={name} address={url} iconUrl={logoUrl} size={16} />
      <KitText level="caption" color="secondary" truncate>
        <bdi>{name}</bdi>
      </KitText>
    </header>
    {children}
  </>
);

export const McpAppNotice = ({ text, detail }: { text: string; detail?: string | undefined }) => (
  <div className="tamb-mcp-app__notice" role="status">
    <KitText level="label" color="tertiary">
      {text}
    </KitText>
    {detail && (
      <KitText level="caption" color="tertiary" truncate title={detail} dir="auto">
        {detail}
      </KitText>
    )}
  </div>
);
