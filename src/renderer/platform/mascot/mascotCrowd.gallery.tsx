import { standardAvatarShapes } from '../../../foundation/model/bots/avatarShapes.ts';
import type { GallerySection } from '../gallery/gallerySection.ts';
import { Row } from '../gallery/galleryRows.tsx';
import { BotMascot } from './BotMascot.tsx';
import { botColors, themeInk } from './design/colors.ts';

/** As many as a long sidebar shows at once; `bench/mascotFrames.bench.ts` times them. */
const section: GallerySection = {
  group: 'Mascot',
  title: 'Twenty Bots at once',
  Content: () => (
    <Row label="idle">
      {standardAvatarShapes.slice(0, 20).map((body, index) => (
        <BotMascot
          key={body}
          seed={index}
          body={body}
          appearance={{ ink: themeInk(botColors[index % botColors.length] ?? 'purple'), cutout: false }}
          size={36}
        />
      ))}
    </Row>
  ),
};
export default section;
