import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Icon } from '../../ui-kit/icon/Icon.tsx';
import { KitShimmerText, KitSpinner, KitTypingIndicator } from '../status/activity.tsx';
import { KitDivider } from '../surface/KitDivider.tsx';
import { KitKeyCap } from './KitKeyCap.tsx';
import { KitOrbitSpinner } from '../status/KitOrbitSpinner.tsx';
import { KitStatusChip } from '../status/KitStatusChip.tsx';
import { KitStepDots } from '../status/KitStepDots.tsx';
import { KitWorkingBadge } from '../status/KitWorkingBadge.tsx';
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
      <Row label="status chips">
        {statuses.map((status) => (
          <KitStatusChip key={status} kind={status} isDotted={status !== 'info'}>
            {status}
          </KitStatusChip>
        ))}
        <KitStatusChip kind="info" leading={<Icon name="clock" size="xs" />}>
          at nine
        </KitStatusChip>
        <KitStatusChip kind="working" isDotted isPlain>
          plain
        </KitStatusChip>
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
        <KitWorkingBadge />
        <KitWorkingBadge size="sm" />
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
      <Row label="step dots">
        <KitStepDots count={4} activeIndex={1} />
        <KitStepDots count={12} activeIndex={11} maxDots={5} />
        <div style={{ padding: 8, background: '#3f6f52' }}>
          <KitStepDots count={4} activeIndex={2} tone="media" />
        </div>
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
