import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { AvatarMark } from '../avatar/AvatarMark.tsx';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { CopyLinkButton } from '../buttons/copyButtons.tsx';
import { KitText } from '../text/KitText.tsx';
import { KitStatusDot } from '../status/status.tsx';
import { IconButton } from '../../ui-kit/buttons/IconButton.tsx';
import { KitInput } from '../fields/KitInput.tsx';
import { KitList } from '../surface/KitList.tsx';
import { KitListFrame, KitListOpenRow } from '../surface/KitListFrame.tsx';
import { KitRegionCard } from '../surface/KitRegionCard.tsx';
import { KitSurfaceOpenButton } from '../surface/KitSurfaceOpenButton.tsx';
import {
  KitFormSurface,
  KitSectionLabel,
  KitSurface,
  KitSurfaceBody,
  KitSurfaceRow,
} from '../surface/KitSurface.tsx';
import { KitAgentItem } from './KitAgentItem.tsx';
import { KitCardHeader } from './KitCardHeader.tsx';
import { KitMediaCard } from './KitMediaCard.tsx';
import { KitRow } from './KitRow.tsx';
import { KitTile } from './KitTile.tsx';

const nothing = () => {};
const hills = (
  <svg viewBox="0 0 56 56" preserveAspectRatio="xMidYMid slice">
    <path fill="#7bafe9" d="M0 0h56v56H0z" />
    <path fill="#3fa266" d="M0 40 20 26l36 18v12H0z" />
  </svg>
);
const price = (amount: string, note?: string) => (
  <span style={{ display: 'grid' }}>
    <KitText weight="medium">{amount}</KitText>
    {note && (
      <KitText level="label" color="tertiary">
        {note}
      </KitText>
    )}
  </span>
);

const section: GallerySection = {
  group: 'App kit',
  title: 'Rows and surfaces',
  Content: () => (
    <Rows>
      <Row label="chats">
        <div style={{ width: 263 }}>
          <KitAgentItem
            avatar={<AvatarMark avatarKey="j" shape="flower" color="purple" size="lg" />}
            name="Juniper"
            preview="You: perfect, thank you"
            end={<span>2h</span>}
            isSelected
          />
          <KitAgentItem
            avatar={<AvatarMark avatarKey="p" shape="dome" color="green" size="lg" />}
            name="Pip"
            preview="The basil needs water today, and so does everything else"
            end={
              <>
                <span>32m</span>
                <KitStatusDot status="info" title="Unread" />
              </>
            }
            isUnread
          />
          <KitAgentItem
            avatar={<AvatarMark avatarKey="m" shape="pebble" color="orange" size="lg" />}
            name="Marlow"
            preview="Creating…"
            disabled
          />
        </div>
      </Row>
      <Row label="cards">
        <div style={{ width: 480, display: 'grid', gap: 16 }}>
          <KitSurface
            surface="elevated"
            titlebar={
              <KitCardHeader
                title="Bristol to Porto"
                trailing={
                  <KitText level="label" color="tertiary">
                    Fri 9 Oct, 1 traveller
                  </KitText>
                }
              />
            }
          >
            <KitList layout="media" divided>
              <KitRow
                isListed
                icon={<KitTile icon="plane" tone="accent" />}
                title="7:15 – 9:35"
                detail="Nonstop · 2 h 20 min"
                trailing={price('£64', 'Best')}
                onOpen={nothing}
              />
              <KitRow
                isListed
                icon={<KitTile icon="plane" />}
                title="12:40 – 17:10"
                detail="1 stop in Madrid · 4 h 30 min"
                trailing={price('£49', 'Cheapest')}
              />
            </KitList>
            <KitSurfaceRow>
              <Button>More flights</Button>
              <Button>Refresh prices</Button>
            </KitSurfaceRow>
          </KitSurface>
          <KitSurface
            surface="elevated"
            titlebar={
              <KitCardHeader
                media={<KitTile icon="folder" tone="warning" />}
                title="Read a folder on your computer?"
              />
            }
          >
            <KitSurfaceBody>
              <KitText color="secondary">List ~/Documents/Taxes on your computer</KitText>
              <div style={{ display: 'flex', gap: 8 }}>
                <Button variant="primary">Allow once</Button>
                <Button>Always allow</Button>
                <Button variant="ghost">Deny</Button>
              </div>
            </KitSurfaceBody>
          </KitSurface>
        </div>
        <div style={{ width: 480, display: 'grid', gap: 16 }}>
          <KitSurface surface="elevated" inset="compact">
            <KitSurfaceBody>
              <KitRow
                icon={<KitTile icon="globe" />}
                title="Fernhill Tea Rooms"
                detail="fernhill.example"
                trailing={<CopyLinkButton url="https://fernhill.example" label="Copy link" />}
                isTrailingPinned
              />
            </KitSurfaceBody>
          </KitSurface>
          <Sources />
          <Sources isBusy />
          <KitListFrame footer={<KitListOpenRow label="See all places" onOpen={nothing} />}>
            <li>
              <KitRow
                isListed
                title="The Harbour Table"
                detail="Seafood · 3 min walk"
                trailing={price('£12')}
              />
            </li>
            <li>
              <KitRow isListed title="Gull & Anchor" detail="Pub · 6 min walk" />
            </li>
          </KitListFrame>
          <KitFormSurface surface="elevated" onSubmit={(event) => event.preventDefault()}>
            <KitSurfaceBody>
              <KitInput aria-label="Name" defaultValue="Mira" />
              <Button type="submit" variant="primary">
                Save
              </Button>
            </KitSurfaceBody>
          </KitFormSurface>
        </div>
      </Row>
      <Row label="media">
        <div style={{ width: 200, height: 120, overflow: 'hidden', borderRadius: 16 }}>
          <KitSurfaceOpenButton open={{ label: 'Open the map', onOpen: nothing }}>
            {hills}
          </KitSurfaceOpenButton>
        </div>
        <div style={{ width: 280 }}>
          <KitMediaCard
            media={hills}
            title="Walking boots"
            source="Fernhill Outdoor"
            description="£84"
            onOpen={nothing}
            actions={<Button size="sm">Add to cart</Button>}
          />
        </div>
        <div style={{ width: 320 }}>
          <KitMediaCard
            media={hills}
            title="Walking boots"
            source="Fernhill Outdoor"
            description="£84"
            size="sm"
          />
        </div>
        <div style={{ width: 200 }}>
          <KitSectionLabel leading={<KitStatusDot />}>Open until nine</KitSectionLabel>
        </div>
      </Row>
    </Rows>
  ),
};
export default section;

const Sources = ({ isBusy }: { isBusy?: boolean }) => (
  <KitRegionCard
    aria-label="Sources"
    isBusy={isBusy}
    titlebar={(input) => (
      <KitCardHeader
        title="Sources"
        subtitle={input ? 'Three pages' : 'Reading'}
        trailing={
          input && (
            <IconButton
              icon={input.isExpanded ? 'chevron-up' : 'chevron-down'}
              aria-label="Show sources"
              aria-expanded={input.isExpanded}
              aria-controls={input.controlsId}
              onClick={input.onToggle}
            />
          )
        }
      />
    )}
  >
    <KitSurfaceBody>Content</KitSurfaceBody>
  </KitRegionCard>
);
