import { useState } from 'react';
import { createCell } from '../../foundation/resources/cell.ts';
import { KitAvatar, KitIconAvatar } from '../platform/app-kit/avatar/KitAvatar.tsx';
import { KitAvatarStack } from '../platform/app-kit/avatar/KitAvatarStack.tsx';
import { backedShapeMarkImage, dashedShapePlaceholderImage } from '../platform/app-kit/avatar/markImages.ts';
import { smoothShapeRingImage } from '../platform/app-kit/avatar/ringImage.ts';
import {
  groupSilhouetteMaskUrl,
  shapeRingGapMask,
  shapeRingMaskUrl,
} from '../platform/app-kit/avatar/shapeMasks.ts';
import type { GallerySection } from '../platform/gallery/gallerySection.ts';
import { Row, Rows } from '../platform/gallery/galleryRows.tsx';
import { AccountAvatar } from './AccountAvatar.tsx';
import { AgentAvatar } from './AgentAvatar.tsx';
import { type AvatarAgent, type AvatarAuth, type AvatarClient, AvatarClientContext } from './avatarClient.ts';
import { AgentCharacterPicker, type Character } from './CharacterPicker.tsx';
import { PersonAvatar, PersonMonogramAvatar } from './PersonAvatar.tsx';

const photo = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><path fill="#7bafe9" d="M0 0h8v8H0z"/><path fill="#3fa266" d="M0 6l4-3 4 3v2H0z"/></svg>',
)}`;

const bot = (
  id: string,
  avatarShape: string,
  avatarColor: string,
  more: Partial<AvatarAgent> = {},
): AvatarAgent => ({
  id,
  avatarShape,
  avatarColor,
  ...more,
});
const bots = [
  bot('juniper', 'flower', 'purple', { isRunning: true }),
  bot('marlow', 'pebble', 'orange', { isRunning: true, isComposingMessage: true }),
  bot('pip', 'dome', 'green'),
  bot('wren', 'cloud', 'blue'),
  bot('otis', 'pumpkin', 'yellow'),
  bot('bramble', 'star', 'magenta', { avatarDataUrl: photo }),
];
const group = (count: number): AvatarAgent => ({
  id: `group ${count}`,
  isGroup: true,
  people: [],
  memberIds: bots.slice(0, count).map(({ id }) => id),
});
const auth: AvatarAuth = {
  status: { kind: 'logged-in', authId: 'mira', displayName: 'Mira Kessler', profileReady: true },
  avatarDataUrl: null,
};
const client: AvatarClient = {
  roster: { snapshots: createCell({ agentsById: new Map(bots.map((one) => [one.id, one])) }) },
  auth: { snapshots: createCell(auth) },
  desktop: { pickAvatarFile: async () => null, generateAgentAvatarImage: async () => photo },
};
const account = { monogram: 'MK', avatarDataUrl: null, isSignedIn: true };
const sizes = ['xs', 'sm', 'md', 'lg', 'xl'] as const;

const section: GallerySection = {
  group: 'Avatars',
  title: 'Bots, people and groups',
  Content: () => (
    <AvatarClientContext value={client}>
      <Rows>
        {sizes.map((size) => (
          <Row key={size} label={size}>
            {bots.map((agent) => (
              <AgentAvatar key={agent.id} agent={agent} size={size} />
            ))}
            {[1, 2, 3, 4].map((count) => (
              <AgentAvatar key={count} agent={group(count)} size={size} />
            ))}
          </Row>
        ))}
        <Row label="alive">
          {bots.map((agent) => (
            <AgentAvatar key={agent.id} agent={agent} size="lg" isStatic={false} />
          ))}
        </Row>
        <Row label="the user's own group">
          <AgentAvatar agent={{ id: 'own', isGroup: true, memberIds: ['juniper', 'marlow'] }} size="lg" />
          <AgentAvatar agent={{ id: 'own', isGroup: true, memberIds: [] }} size="lg" />
        </Row>
        <Row label="people">
          <PersonAvatar id="mira" personName="Mira Kessler" size="lg" />
          <PersonAvatar id="rhys" personName="Rhys" size="lg" />
          <PersonAvatar id="ada" personName="Ada" avatarUrl={photo} size="lg" />
          <PersonAvatar id="juniper" size="lg" />
          <PersonAvatar id="nobody" size="lg" />
          <PersonMonogramAvatar person={{ name: 'Rhys Howell' }} sizePx={28} />
          <AccountAvatar account={account} sizePx={28} />
          <AccountAvatar account={{ ...account, isSignedIn: false }} sizePx={28} />
          <KitIconAvatar icon="people" sizePx={28} />
          <KitAvatar src={photo} sizePx={28} shape="square" />
          <KitAvatarStack
            sizePx={28}
            participants={[
              { initials: 'MK' },
              { initials: 'RH' },
              { initials: '', src: photo },
              { initials: 'W', isPerson: false },
            ]}
          />
        </Row>
        <Row label="around marks">
          {haloed.map((shape) => (
            <Haloed key={shape} shape={shape} />
          ))}
          {haloed.map((shape) => (
            <img key={shape} src={dashedShapePlaceholderImage(shape, 'purple', 36)} alt="" />
          ))}
          {haloed.map((shape) => (
            <img
              key={shape}
              src={backedShapeMarkImage({
                shape,
                color: 'blue',
                sizePx: 24,
                ringPx: 3,
                backing: { light: '#ffffff', dark: '#7bafe9' },
                inkFor: 'backing',
              })}
              alt=""
            />
          ))}
          {haloed.map((shape) => (
            <Filled key={shape} sidePx={36} mask={smoothShapeRingImage(shape, 30, 3)} />
          ))}
          {haloed.map((shape) => (
            <Filled key={shape} sidePx={36} mask={shapeRingMaskUrl({ shape, sizePx: 30, ringPx: 3 })} />
          ))}
          <Filled
            sidePx={42}
            mask={groupSilhouetteMaskUrl({ participants: members, frame: 36, inflatePx: 3 })}
          />
        </Row>
        <Row label="character">
          <Picker />
        </Row>
      </Rows>
    </AvatarClientContext>
  ),
};
export default section;

const haloed = ['star', 'heart', 'flower'] as const;
const members = [
  { kind: 'bot', id: 'marlow', avatarShape: 'star' },
  { kind: 'person', id: 'mira', initials: 'MK' },
  { kind: 'bot', id: 'wren', avatarShape: 'cloud' },
] as const;

const Filled = ({ sidePx, mask }: { sidePx: number; mask: string | undefined }) => (
  <span
    style={{
      display: 'block',
      width: sidePx,
      height: sidePx,
      background: 'var(--mivren-bg-accent-primary)',
      mask: `${mask} 0 0 / 100%`,
    }}
  />
);

function Haloed({ shape }: { shape: (typeof haloed)[number] }) {
  const { mask, centredCanvasPx } = shapeRingGapMask({ shape, sizePx: 28, inflatePx: 2, gapPx: 2 });
  return (
    <span style={{ display: 'grid', placeItems: 'center' }}>
      <span style={{ gridArea: '1 / 1' }}>
        <Filled sidePx={centredCanvasPx} mask={mask} />
      </span>
      <span style={{ gridArea: '1 / 1' }}>
        <AgentAvatar agent={bot(shape, shape, 'purple')} />
      </span>
    </span>
  );
}

function Picker() {
  const [staged, stage] = useState<Character>({});
  return (
    <AgentCharacterPicker
      agent={bots[0]!}
      character={{ commitCharacter: (change) => stage({ ...staged, ...change }) }}
      staged={staged}
      isCharacterActive
      isSeasonal
    />
  );
}
