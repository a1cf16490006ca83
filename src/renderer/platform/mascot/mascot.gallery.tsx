import { useState } from 'react';
import { allAvatarShapes } from '../../../foundation/model/bots/avatarShapes.ts';
import type { GallerySection } from '../gallery/gallerySection.ts';
import { Button } from '../ui-kit/buttons/Button.tsx';
import { Row, Rows } from '../gallery/galleryRows.tsx';
import { BotMark } from './BotMark.tsx';
import { BotMascot } from './BotMascot.tsx';
import { type BotColor, botColors, botInks, themeInk } from './design/colors.ts';
import type { MascotEngine } from './engine/engine.ts';
import { type BodyKey, glyphKinds } from './model.ts';

const section: GallerySection = {
  group: 'Mascot',
  title: 'Bots',
  Content: () => (
    <Rows>
      <Playground />
      {sizes.map((size) => (
        <Row key={size} label={`shapes at ${size}`}>
          {allAvatarShapes.map((body, index) => (
            <Bot key={body} body={body} color={colorAt(index)} size={size} isStatic />
          ))}
        </Row>
      ))}
      {states.map((state) => (
        <Row key={state} label={state}>
          {stateBodies.map((body, index) => (
            <Bot key={body} body={body} state={state} color={colorAt(index)} size={sizes[index % 4] ?? 40} />
          ))}
        </Row>
      ))}
      {sizes.map((size) => (
        <Row key={size} label={`activities at ${size}`}>
          {glyphKinds.map((kind, index) => (
            <Bot key={kind} body="flower" state={kind} color={colorAt(index)} size={size} />
          ))}
        </Row>
      ))}
      <Row label="eyes as holes">
        {allAvatarShapes.map((body, index) => (
          <Bot key={body} body={body} color={colorAt(index)} size={40} isCutout isStatic />
        ))}
      </Row>
      <Row label="as solids">
        {allAvatarShapes.map((body) => (
          <BotMascot
            key={body}
            body={body}
            appearance={{ ink: botInks.blue.dark, cutout: false }}
            state="thinking"
            size={40}
            isProof
            isStatic
          />
        ))}
      </Row>
    </Rows>
  ),
};
export default section;

const sizes = [96, 40, 24, 18];
const states = ['idle', 'thinking', 'working', 'excited', 'happy', 'celebrate', 'waking', 'sleeping'];
const stateBodies: readonly BodyKey[] = [
  'flower',
  'blob',
  'pebble',
  'dome',
  'cloud',
  'star',
  'hex',
  'pumpkin',
];
const colorAt = (index: number): BotColor => botColors[index % botColors.length] ?? 'purple';

interface BotProps {
  body: BodyKey;
  color: BotColor;
  size: number;
  state?: string;
  isStatic?: boolean;
  isCutout?: boolean;
}

const Bot = ({ color, isCutout = false, ...options }: BotProps) => (
  <BotMascot {...options} appearance={{ ink: themeInk(color), cutout: isCutout }} />
);

/** A Bot that watches the pointer, can be poked and changes its shape, with marks that mirror it. */
function Playground() {
  const [engine, setEngine] = useState<MascotEngine | null>(null);
  const [shape, setShape] = useState(0);
  return (
    <Row label="alive">
      <BotMascot
        ref={setEngine}
        id="gallery-bot"
        body={allAvatarShapes[shape % allAvatarShapes.length] ?? 'blob'}
        appearance={{ ink: themeInk('purple'), cutout: false }}
        size={112}
        isFollowingPointer
      />
      <BotMark sourceId="gallery-bot" color="green" />
      <BotMark sourceId="gallery-bot" color="orange" />
      <Button onClick={() => engine?.poke('spin', { turns: 2 })}>Spin</Button>
      <Button onClick={() => engine?.poke('nod')}>Nod</Button>
      <Button onClick={() => engine?.poke('bounce')}>Bounce</Button>
      <Button onClick={() => setShape(shape + 1)}>Next shape</Button>
    </Row>
  );
}
