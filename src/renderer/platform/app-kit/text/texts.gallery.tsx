import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { KitShimmerText, KitSpinner, KitTypingIndicator } from '../status/activity.tsx';
import { KitDivider } from '../surface/KitDivider.tsx';
import { KitKeyCap } from './KitKeyCap.tsx';
import { KitOrbitSpinner } from '../status/KitOrbitSpinner.tsx';
import { KitText, type KitTextLevel } from './KitText.tsx';
import { KitDevBadge, type KitStatus, KitStatusDot, KitUnreadBadge } from '../status/status.tsx';

const levels: KitTextLevel[] = ['heading2', 'heading3', 'body1', 'body2', 'label', 'caption'];
const statuses: KitStatus[] = ['working', 'needs-attention', 'info', 'error', 'offline'];

const section: GallerySection = {
  group: 'App kit',
  title: 'Text, statuses and activity',
  Content: () => (
    <Rows>
      {levels.map((level) => (
        <Row key={level} label={level}>
          <KitText level={level}>Saturday is your day</KitText>
          <KitText level={level} weight="medium" color="secondary">
            It stays dry
          </KitText>
          <KitText level={level} color="tertiary" numeric>
            9:14
          </KitText>
        </Row>
      ))}
      <Row label="status dots">
        {statuses.map((status) => (
          <KitText key={status}>
            <KitStatusDot status={status} /> {status}
          </KitText>
        ))}
      </Row>
      <Row label="unread">
        {[1, 12, 99, 100].map((count) => (
          <KitUnreadBadge key={count} count={count} />
        ))}
        {[1, 12, 99, 100].map((count) => (
          <KitUnreadBadge key={count} count={count} size="sm" />
        ))}
      </Row>
      <Row label="activity">
        <KitTypingIndicator />
        <KitTypingIndicator variant="working" />
        <KitText color="tertiary">Comparing trains</KitText>
        <KitShimmerText>Comparing trains</KitShimmerText>
        <KitShimmerText isPaused>Paused</KitShimmerText>
      </Row>
      <Row label="spinners">
        <KitSpinner />
        <KitSpinner size="md" />
        <KitSpinner size="sm" />
        <KitText color="red">
          <KitSpinner size="sm" inheritColor />
        </KitText>
        <KitOrbitSpinner />
      </Row>
      <Row label="keys, mark, lines">
        <KitKeyCap>A</KitKeyCap>
        <KitKeyCap isSelected>A</KitKeyCap>
        <KitKeyCap size="lg">B</KitKeyCap>
        <KitKeyCap size="lg" isSelected>
          B
        </KitKeyCap>
        <KitDevBadge>Fixtures</KitDevBadge>
        <KitDivider orientation="vertical" />
        <div style={{ width: 120 }}>
          <KitDivider />
        </div>
      </Row>
    </Rows>
  ),
};
export default section;
