import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Button } from '../buttons/Button.tsx';
import { Icon } from '../icon/Icon.tsx';
import { Banner } from './Banner.tsx';
import { Tray } from './trayBanner.tsx';

const nothing = () => {};
const retry = <Button variant="secondary">Try again</Button>;

const section: GallerySection = {
  group: 'Controls',
  title: 'Banners',
  Content: () => (
    <Rows>
      {(['md', 'sm'] as const).map((size) => (
        <Row key={size} label={size}>
          <div style={{ width: 520, display: 'grid', gap: 12 }}>
            <Banner size={size} title="Nothing on Saturday" />
            <Banner
              size={size}
              leadingIcon="info"
              title="Otis can plan something"
              onDismiss={nothing}
              actions={retry}
            >
              Ask him for a day by the sea.
            </Banner>
            <Banner
              size={size}
              tone="danger"
              leadingIcon="exclamation-triangle"
              title="Otis couldn’t answer"
              onDismiss={nothing}
              actions={retry}
              actionsBelow
            >
              The request took too long. Nothing was changed.
            </Banner>
            <Banner
              size={size}
              tone="warning"
              leading={<Icon name="folder" size={32} />}
              leadingAlign="center"
              title="Two files wait for you"
              actions={<Button variant="primary">Open</Button>}
            >
              They need a name first.
            </Banner>
          </div>
          <div style={{ width: 320, display: 'grid', gap: 12 }}>
            <Banner
              size={size}
              tone="accent"
              leadingIcon="info"
              title="Narrow"
              onDismiss={nothing}
              actions={retry}
            >
              The actions go under the text.
            </Banner>
            <Banner size={size} title="Narrow" stackWhenNarrow={false} actions={retry} />
            <Banner
              size={size}
              variant="outline"
              tone="green"
              leadingIcon="check"
              title="Saved"
              role="none"
            />
          </div>
        </Row>
      ))}
      <Row label="in a tray">
        <div style={{ width: 520 }}>
          <Tray.Banner>
            <Tray.Banner.LeadingIcon icon="gauge" />
            <Tray.Banner.Content>
              <Tray.Banner.Title>You’re close to this month’s limit</Tray.Banner.Title>
              <Tray.Banner.Description>It resets on Friday.</Tray.Banner.Description>
            </Tray.Banner.Content>
            <Tray.Banner.Actions>
              <Button variant="primary">Add credits</Button>
              <Button variant="ghost">Later</Button>
            </Tray.Banner.Actions>
            <Tray.Banner.Dismiss onDismiss={nothing} />
          </Tray.Banner>
        </div>
      </Row>
    </Rows>
  ),
};
export default section;
