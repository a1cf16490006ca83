import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import './channels.css';
import { UpcomingChannelRow } from './rows.tsx';

/** As wide as in the settings. */
const wide = { width: 480 };

const section: GallerySection = {
  group: 'App kit',
  title: 'Channels to come',
  Content: () => (
    <Rows>
      <Row label="as it is">
        <div style={wide}>
          <UpcomingChannelRow brand="whatsapp" title="WhatsApp" notifyMeEnabled={false} />
        </div>
      </Row>
      <Row label="where somebody takes note">
        <div style={wide}>
          <UpcomingChannelRow brand="telegram" title="Telegram" notifyMeEnabled />
        </div>
      </Row>
    </Rows>
  ),
};

export default section;
