import { useState } from 'react';
import { InfoPaneCardList } from '../platform/app-kit/info-pane/sections.tsx';
import type { GallerySection } from '../platform/gallery/gallerySection.ts';
import { Row, Rows } from '../platform/gallery/galleryRows.tsx';
import { ApprovalModeField, type ApprovalModeFieldProps } from './BotApprovalMode.tsx';

type Given = Pick<ApprovalModeFieldProps, 'layout' | 'mode' | 'isSaving'>;

function Field(given: Given) {
  const [mode, onChoose] = useState(given.mode);
  const field = <ApprovalModeField {...given} {...{ mode, onChoose }} />;
  return given.layout === 'card' ? field : <InfoPaneCardList>{field}</InfoPaneCardList>;
}

const Content = () => (
  <Rows>
    <Row label="card">
      <Field layout="card" mode="default" isSaving={false} />
    </Row>
    <Row label="card, saving">
      <Field layout="card" mode="read-only" isSaving />
    </Row>
    <Row label="pane">
      <Field layout="pane" mode="read-only" isSaving={false} />
    </Row>
    <Row label="pane, loading">
      <Field layout="pane" mode={undefined} isSaving={false} />
    </Row>
  </Rows>
);

const section: GallerySection = { group: 'App kit', title: 'Approvals of a Bot', Content };

export default section;
