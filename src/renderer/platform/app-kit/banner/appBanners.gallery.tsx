import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Row, Rows } from '../../gallery/galleryRows.tsx';
import { fallbacks } from '../failure/fallbacks.tsx';
import { installRelaunch } from '../failure/relaunch.ts';
import { KitNotice } from './KitNotice.tsx';
import { KitToast } from './KitToast.tsx';
import type { KitSentiment } from './bannerModel.ts';
import { KitBanner } from './KitBanner.tsx';
import { KitFailureBanner, KitRetryButton, KitRetryIconButton } from './retry.tsx';

const nothing = () => {};
const error = new Error('Shown on purpose');
const sentiments: KitSentiment[] = ['neutral', 'progress', 'info', 'success', 'warning'];
const retry = { run: nothing, isPending: false };
installRelaunch(async () => {});

const section: GallerySection = {
  group: 'App kit',
  title: 'Banners, toasts and failures',
  Content: () => (
    <Rows>
      <Row label="banners">
        <div style={{ width: 520, display: 'grid', gap: 12 }}>
          <KitBanner
            banner={{
              tone: 'danger',
              icon: { kind: 'tone' },
              announce: 'alert',
              title: 'Otis couldn’t answer',
              body: 'The request took too long. Nothing was changed.',
              actions: [
                {
                  kind: 'button',
                  emphasis: 'secondary',
                  label: 'Try again',
                  intent: 'retry',
                  availability: 'ready',
                },
                {
                  kind: 'button',
                  emphasis: 'link',
                  label: 'See usage',
                  intent: 'usage',
                  availability: 'ready',
                },
              ],
              dismiss: { kind: 'close', label: 'Dismiss' },
            }}
          />
          <KitBanner
            banner={{
              tone: 'info',
              icon: { kind: 'glyph', name: 'gauge' },
              announce: 'status',
              title: 'You’re close to this month’s limit',
              actions: [
                {
                  kind: 'button',
                  emphasis: 'primary',
                  label: 'Add credits',
                  intent: 'buy',
                  availability: 'ready',
                },
                { kind: 'note', text: 'Resets on Friday' },
              ],
              dismiss: { kind: 'timed', label: 'Dismiss', durationMs: 60_000 },
            }}
          />
          <KitFailureBanner
            marks={{ 'data-read-state': 'failed' }}
            title="Couldn’t load the forecast"
            detail="The weather service didn’t answer."
            retry={retry}
          />
          <KitFailureBanner
            marks={{ 'data-read-state': 'unavailable' }}
            title="Routines are off here"
            retry={null}
          />
        </div>
        <div style={{ width: 400, display: 'grid', gap: 12 }}>
          {sentiments.map((sentiment) => (
            <KitNotice key={sentiment} sentiment={sentiment} title={`This one is for ${sentiment}`} />
          ))}
          <KitToast notice={{ kind: 'error', text: 'Couldn’t save the page' }} onDismiss={nothing} />
          <KitToast
            notice={{ kind: 'success', text: 'Saved', description: 'You find it in your library.' }}
            onDismiss={nothing}
          />
        </div>
      </Row>
      <Row label="retries">
        <KitRetryIconButton retry={retry} tooltip="Read again" />
        <KitRetryButton retry={retry} />
        <KitRetryButton retry={{ ...retry, isPending: true }} />
        <KitRetryButton retry={null} />
      </Row>
      <Row label="failed pieces">
        <div style={{ width: 520, minHeight: 220, display: 'grid' }}>
          <fallbacks.app error={error} retry={nothing} />
        </div>
        <div style={{ width: 400 }}>
          <fallbacks.inline error={error} retry={nothing} />
        </div>
      </Row>
    </Rows>
  ),
};
export default section;
