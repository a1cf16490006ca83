import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { Row, Rows } from '../../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../../platform/gallery/gallerySection.ts';
import {
  PluginAccountUnavailableChip,
  PluginAddedChip,
  PluginAdminDisabledChip,
  PluginMarkedLabel,
  PluginTeamBadge,
  PluginTeamLabel,
} from './chips.tsx';
import { PluginStatusChip } from './PluginStatusChip.tsx';

const server: McpServerSummary = {
  id: '1',
  name: 'Calendar',
  serverIdentifier: 'calendar',
  status: 'connected',
} as McpServerSummary;

const section: GallerySection = {
  group: 'App kit',
  title: 'Marks of plugins',
  Content: () => (
    <Rows>
      <Row label="status">
        <PluginStatusChip server={server} />
        <PluginStatusChip server={{ ...server, status: 'needsAuth' }} />
        <PluginStatusChip server={{ ...server, status: 'error' }} />
        <PluginStatusChip server={{ ...server, needsPluginSetup: true }} />
        <PluginStatusChip server={{ ...server, disabledByUser: true }} />
      </Row>
      <Row label="marks">
        <PluginAddedChip>Added</PluginAddedChip>
        <PluginMarkedLabel label="New" />
        <PluginTeamBadge title="Added by your team">3</PluginTeamBadge>
        <PluginTeamLabel />
      </Row>
      <Row label="out of reach">
        <PluginAdminDisabledChip />
        <PluginAccountUnavailableChip />
      </Row>
    </Rows>
  ),
};

export default section;
