import { blankRow } from '../client/roster/agentRow.ts';
import { Row, Rows } from '../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../platform/gallery/gallerySection.ts';
import { text } from './contents/messages.ts';
import { ShareCardText } from './contents/ShareCardText.tsx';
import { BotMark, StepRow } from './inventory/headerPieces.tsx';
import { AppLinkField } from './workspace-app/notes.tsx';

const agent = { ...blankRow('wren'), name: 'Wren' };
const brought = { name: 'Wren', contents: '2 plugins · 1 skill' };

const section: GallerySection = {
  group: 'App kit',
  title: 'Team Bots',
  Content: () => (
    <Rows>
      <Row label="the Bot, also compact">
        <BotMark agent={agent} />
        <BotMark agent={agent} isCompact />
      </Row>
      <Row label="steps">
        <ul>
          <StepRow icon="plug">Add what it works with</StepRow>
          <StepRow icon="people">Share it with your team</StepRow>
        </ul>
      </Row>
      <Row label="what it brings">
        <ShareCardText id={text.brings} values={brought} />
        <ShareCardText id={text.brings} values={brought} marker="subline" />
      </Row>
      <Row label="a link to take along">
        <AppLinkField url="https://admin.example/approve/wren" label="Link" copyLabel="Copy the link" />
      </Row>
    </Rows>
  ),
};

export default section;
