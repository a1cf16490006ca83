import { useMemo } from 'react';
import { InlineProse } from './InlineProse.tsx';
import './messageProse.css';
import { type ProseBlock, proseBlocksOf } from './proseBlocks.ts';

export interface MessageProseProps {
  id?: string;
  content: string;
  /** More of it is on its way. */
  isStreaming?: boolean;
}

/** The text of a message. */
export function MessageProse({ id, content, isStreaming = false }: MessageProseProps) {
  const blocks = useMemo(() => proseBlocksOf(content), [content]);
  return (
    <div id={id} className="tamb-message-prose" dir="auto">
      {blocks.map((block, index) => (
        // Text grows at its end, so a block keeps its place.
        <Block key={index} block={block} isGrowing={isStreaming && index === blocks.length - 1} />
      ))}
    </div>
  );
}

function Block({ block, isGrowing }: { block: ProseBlock; isGrowing: boolean }) {
  switch (block.kind) {
    case 'heading':
      return (
        <h3>
          <InlineProse text={block.text} />
        </h3>
      );
    case 'paragraph':
      return (
        <p>
          <InlineProse text={block.text} isGrowing={isGrowing} />
        </p>
      );
    case 'verbatim':
      return <pre>{block.text}</pre>;
    case 'table':
      return <Table rows={block.rows} />;
    case 'list':
      return (
        <ul>
          {block.items.map(({ marker, depth, text }, index) => (
            <li key={index} data-marker={marker} style={{ marginInlineStart: depth * 24 }}>
              <span>
                <InlineProse text={text} />
              </span>
            </li>
          ))}
        </ul>
      );
  }
}

const Table = ({ rows: [columns = [], ...rows] }: { rows: readonly (readonly string[])[] }) => (
  <div className="tamb-message-table">
    <table>
      <thead>
        <tr>
          {columns.map((cell, index) => (
            <th key={index}>
              <InlineProse text={cell} />
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row, index) => (
          <tr key={index}>
            {row.map((cell, column) => (
              <td key={column}>
                <InlineProse text={cell} />
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  </div>
);
