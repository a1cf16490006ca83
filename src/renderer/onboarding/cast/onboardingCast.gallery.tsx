import { type CSSProperties, type ReactNode, useState } from 'react';
import type { OnboardingDraft } from '../../client/account/first-run/onboardingRun.ts';
import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import '../walkthrough.css';
import { OnboardingCast } from './OnboardingCast.tsx';

const draft: OnboardingDraft = { color: 'green', shape: 'cloud' };

const section: GallerySection = {
  group: 'Mascot',
  title: 'First steps',
  Content: () => (
    <Rows>
      <Row label="questions">
        <Stage>
          <OnboardingCast step="role" beat={0} hasFailed={false} draft={draft} />
        </Stage>
      </Row>
      <Row label="making a Bot">
        <Creation />
      </Row>
      <Row label="moving in">
        <Stage>
          <OnboardingCast step="hand-off" beat={4} hasFailed={false} draft={draft} />
        </Stage>
      </Row>
    </Rows>
  ),
};
export default section;

const noFooter = { '--footer-height': '0px' } as CSSProperties;

const Stage = ({ children }: { children: ReactNode }) => (
  <div style={{ position: 'relative', width: 768, height: 440, ...noFooter }}>{children}</div>
);

const target = { x: 240, y: 60, sizePx: 40 };

/** The Bot flies to its avatar's place, and the avatar then replaces it. */
function Creation() {
  const [state, setState] = useState<'made' | 'flying' | 'landed'>('made');
  return (
    <div>
      <Stage>
        <OnboardingCast
          step="create"
          beat={0}
          hasFailed={false}
          draft={draft}
          avatarTarget={state === 'made' ? null : target}
          isAvatarLanded={state === 'landed'}
          onAvatarLanded={() => setState('landed')}
        />
      </Stage>
      <Button onClick={() => setState(state === 'made' ? 'flying' : 'made')}>
        {state === 'made' ? 'Send it off' : 'Again'}
      </Button>
    </div>
  );
}
