import { Row, Rows } from '../../../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../../../platform/gallery/gallerySection.ts';
import { ConnectorCallLines } from './ConnectorCallLines.tsx';

const call = { id: 'a', connector: 'calendar' };

const section: GallerySection = {
  group: 'App kit',
  title: 'Connector calls',
  Content: () => (
    <Rows>
      <Row label="a known tool">
        <ConnectorCallLines
          call={{ ...call, tool: 'search', args: { query: 'bin day', page_size: 1200, includePast: false } }}
        />
      </Row>
      <Row label="another tool">
        <ConnectorCallLines
          call={{ ...call, tool: 'move_event', args: { days: ['Mon', 'Tue'], place: { floor: 2 } } }}
        />
      </Row>
      <Row label="without arguments">
        <ConnectorCallLines call={{ ...call, tool: 'list' }} />
      </Row>
    </Rows>
  ),
};

export default section;
