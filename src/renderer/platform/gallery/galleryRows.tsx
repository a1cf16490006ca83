import type { ReactNode } from 'react';
// Sections import this module first: the order of the layers has to be known before a control's style sheet.
import '../theme/reset.css';
import './galleryRows.css';

export const Rows = ({ children }: { children: ReactNode }) => (
  <div className="ui-gallery-rows">{children}</div>
);

export const Row = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="ui-gallery-row">
    <span className="ui-gallery-row__label">{label}</span>
    <div className="ui-gallery-row__content">{children}</div>
  </div>
);
