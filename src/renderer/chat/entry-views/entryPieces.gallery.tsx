import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { ProjectLabel } from '../cloud-agents/ProjectLabel.tsx';
import { FileTileGlyph, LinkTile, LinkTileLines } from '../links/LinkTile.tsx';
import { UnknownMessageCard } from './pieces/UnknownMessageCard.tsx';
import { CaptionedRowContext, RowCaption } from './shell/RowCaption.tsx';
import { AgentStepView } from './system-events/EntryStepRow.tsx';
import { EventStatusRow } from './system-events/EventStatusRow.tsx';

const agent = { id: 'otis', name: 'Otis', isGroup: false };
const stepWith = (status: string) =>
  ({ kind: 'tool-call', id: status, name: 'web_search', summary: 'Looking up trains', status }) as const;
const task = { type: 'task-changed', taskName: 'Renew the parking permit' };

const photo = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><path d="M0 0h8v8H0z" fill="#4a7"/><path d="M0 8l5-5 3 3v2z" fill="#253"/></svg>',
)}`;

const section: GallerySection = {
  group: 'App kit',
  title: 'Pieces of the chat',
  Content: () => (
    <Rows>
      <Row label="Unknown message">
        <UnknownMessageCard />
        <UnknownMessageCard content="The ferry leaves at nine." />
      </Row>
      <Row label="Retired message">
        <UnknownMessageCard variant="retired" />
        <UnknownMessageCard variant="retired" content="The ferry leaves at nine." />
      </Row>
      <Row label="Event with a status">
        {(['running', 'interrupted', 'succeeded', 'failed', 'stopped', null] as const).map((status) => (
          <EventStatusRow key={status} event={task} status={status} />
        ))}
      </Row>
      <Row label="Step of a Bot">
        {['running', 'completed', 'failed'].map((status) => (
          <AgentStepView key={status} agent={agent} step={stepWith(status)} />
        ))}
      </Row>
      <Row label="Caption of a row">
        <CaptionedRowContext value={{ caption: 'From your conversation with Otis', isButton: false }}>
          <RowCaption id="gallery-row-caption" />
        </CaptionedRowContext>
      </Row>
      <Row label="Project">
        <ProjectLabel />
      </Row>
      <Row label="Link or file where there is little room">
        <LinkTile tile={{ kind: 'image', src: photo }} />
        <LinkTile tile={{ kind: 'favicon', src: photo, isPlated: false }} />
        <LinkTile tile={{ kind: 'favicon', src: photo, isPlated: true }} />
        <LinkTile tile={{ kind: 'globe' }} />
        <span>
          <FileTileGlyph name="file" />
        </span>
        <span style={{ width: 120 }}>
          <LinkTileLines />
        </span>
      </Row>
    </Rows>
  ),
};

export default section;
