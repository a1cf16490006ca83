import { memo, useEffect, useRef, useState } from 'react';
import type { TextBlock } from './textBlocks.ts';
import './textFile.css';

const LINE_PX = 20;

const blockAt = (root: Element, node: Node | null): number | null => {
  const element = node instanceof Element ? node : (node?.parentElement ?? null);
  const block = element?.closest('[data-block]');
  return block && root.contains(block) ? Number(block.getAttribute('data-block')) : null;
};

/** A plain text in blocks. The browser doesn't lay out those that are out of sight. */
export function TextBlocksBody({ blocks }: { blocks: readonly TextBlock[] }) {
  const root = useRef<HTMLPreElement>(null);
  const [ends, setEnds] = useState<{ anchor: number | null; focus: number | null }>({
    anchor: null,
    focus: null,
  });
  useEffect(() => {
    const onChange = () => {
      const selection = getSelection();
      const element = root.current;
      if (!element) return;
      const anchor = blockAt(element, selection?.anchorNode ?? null);
      const focus = blockAt(element, selection?.focusNode ?? null);
      setEnds((before) => (before.anchor === anchor && before.focus === focus ? before : { anchor, focus }));
    };
    document.addEventListener('selectionchange', onChange);
    return () => document.removeEventListener('selectionchange', onChange);
  }, []);
  return (
    <pre ref={root} className="tamb-text-file" style={{ lineHeight: `${LINE_PX}px` }}>
      {blocks.map((block, index) => (
        <Block
          key={index}
          index={index}
          block={block}
          isWhole={block.isWidestLine || index === ends.anchor || index === ends.focus}
        />
      ))}
    </pre>
  );
}

const Block = memo(function Block(props: { index: number; block: TextBlock; isWhole: boolean }) {
  const { index, block, isWhole } = props;
  const style = isWhole
    ? undefined
    : ({ contentVisibility: 'auto', containIntrinsicHeight: block.lineCount * LINE_PX } as const);
  return (
    <div data-block={index} style={style}>
      {block.text}
    </div>
  );
});
