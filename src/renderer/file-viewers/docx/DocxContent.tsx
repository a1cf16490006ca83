import { createElement, type ReactNode, useMemo } from 'react';
import { LinkAnchor } from '../../chat/links/LinkAnchor.tsx';
import './docx.css';
import { type DocxRecord, recordsOfHtml } from './docxRecords.ts';

const EMPTY_TAGS = new Set(['br', 'hr']);

function renderDocxRecord(record: DocxRecord, key: number): ReactNode {
  switch (record.kind) {
    case 'text':
      return record.value;
    case 'image':
      return <img key={key} src={record.src ?? undefined} alt={record.alt ?? ''} />;
    case 'link': {
      const children = record.children.map(renderDocxRecord);
      return record.href === null ? (
        <span key={key}>{children}</span>
      ) : (
        <LinkAnchor key={key} href={record.href}>
          {children}
        </LinkAnchor>
      );
    }
    case 'table-cell': {
      const { tag: Cell, colSpan, rowSpan, children } = record;
      return (
        <Cell key={key} colSpan={colSpan} rowSpan={rowSpan}>
          {children.map(renderDocxRecord)}
        </Cell>
      );
    }
    case 'element':
      return createElement(
        record.tag,
        { key },
        EMPTY_TAGS.has(record.tag) ? undefined : record.children.map(renderDocxRecord),
      );
  }
}

export function DocxContent({ html }: { html: string }) {
  const records = useMemo(() => recordsOfHtml(html), [html]);
  return (
    <div className="tamb-docx-content" data-docx-content="true" dir="auto">
      {records.map(renderDocxRecord)}
    </div>
  );
}
