import { realClock } from '../../../../foundation/clock.ts';
import { Row, Rows } from '../../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../../platform/gallery/gallerySection.ts';
import { TranscribingChip, VoiceErrorLine, VoiceLevelMeter, VoiceMemoRecordingChip } from './VoiceStatus.tsx';

const sizes = ['sm', 'md'] as const;

const section: GallerySection = {
  group: 'App kit',
  title: 'Voice input',
  Content: () => (
    <Rows>
      <Row label="Microphone opens">
        {sizes.map((size) => (
          <VoiceLevelMeter key={size} size={size} startedAtMs={null} stream={null} />
        ))}
      </Row>
      <Row label="Voice memo">
        <VoiceMemoRecordingChip startedAtMs={realClock.now()} stream={null} />
      </Row>
      <Row label="Being written down">
        {sizes.map((size) => (
          <TranscribingChip key={size} size={size} />
        ))}
      </Row>
      <Row label="Failed">
        <VoiceErrorLine fault="refused" />
      </Row>
    </Rows>
  ),
};

export default section;
