import { useState } from 'react';
import { createCell } from '../../../../foundation/resources/cell.ts';
import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';
import { Row, Rows } from '../../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../../platform/gallery/gallerySection.ts';
import { MessageInputFrame } from '../MessageInputFrame.tsx';
import type { EditorSurface } from '../editor/editorOptions.ts';
import { PromptField } from './PromptField.tsx';

function Field({ surface, prompt }: { surface: EditorSurface; prompt: string }) {
  const [text] = useState(() => createCell<PromptContent>({ prompt }));
  return (
    <MessageInputFrame style={{ width: 320 }}>
      <PromptField
        {...{ surface, text }}
        slotKey={surface}
        label="Message"
        placeholder="Message Otis"
        onChange={text.set}
        leavesInitialFocus
        onHandle={() => {}}
      />
    </MessageInputFrame>
  );
}

const section: GallerySection = {
  group: 'App kit',
  title: 'Prompt field',
  Content: () => (
    <Rows>
      {(['prompt', 'plain'] as const).map((surface) => (
        <Row key={surface} label={surface === 'prompt' ? 'In a chat' : 'Elsewhere'}>
          <Field surface={surface} prompt="" />
          <Field surface={surface} prompt="Water the basil, see https://garden.example" />
        </Row>
      ))}
    </Rows>
  ),
};

export default section;
