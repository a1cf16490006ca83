import { type PointerEvent, type Ref, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { CodeScroller } from './CodeScroller.tsx';
import { requestedTokenization, type TokenizationSettings } from './decideTokenization.ts';
import { computeIndentGuides } from './indentGuides.ts';
import { LineGroup, type RowSettings } from './LineGroup.tsx';
import { useVisibleLineWindow, viewportAround, WINDOW_STEP } from './lineWindow.ts';
import { resolveLanguage } from './tokenizers/highlights/languageAliases.ts';
import { useCodeLines } from './useCodeLines.ts';

export interface CodeViewOptions {
  showLineNumbers?: boolean;
  highlightedLines?: ReadonlySet<number>;
  tabSize?: number;
  wordWrap?: boolean;
}

export interface DefaultCodeProps extends CodeViewOptions, TokenizationSettings {
  code: string;
  language: string;
  firstLineNumber?: number;
  ref?: Ref<HTMLPreElement>;
}

/** Code beyond either of these has rows only near the viewport. */
const MOST_UNWINDOWED_LINES = 150;
const MOST_UNWINDOWED_CHARACTERS = 5000;
const MOST_GROUPS = 1024;

const groupSizeFor = (lineCount: number) =>
  Math.max(WINDOW_STEP, 2 ** Math.ceil(Math.log2(lineCount / MOST_GROUPS)));

export function DefaultCode(props: DefaultCodeProps) {
  const {
    firstLineNumber = 1,
    showLineNumbers = false,
    highlightedLines,
    tabSize = 4,
    wordWrap = false,
  } = props;
  const code = useMemo(() => props.code.replace(/\r\n?/g, '\n'), [props.code]);
  const lines = useCodeLines(code, props.language, requestedTokenization(props));
  const isProse = resolveLanguage(props.language) === 'markdown';
  const settings = useMemo<RowSettings>(
    () => ({ firstLineNumber, showLineNumbers, highlightedLines, tabSize, wordWrap, isProse }),
    [firstLineNumber, showLineNumbers, highlightedLines, tabSize, wordWrap, isProse],
  );

  const contentRef = useRef<HTMLElement>(null);
  const [viewport, setViewport] = useState<Element | null>(null);
  const enabled = lines.length > MOST_UNWINDOWED_LINES || code.length > MOST_UNWINDOWED_CHARACTERS;
  useLayoutEffect(() => {
    const scroller = contentRef.current?.parentElement;
    if (enabled && scroller) setViewport(viewportAround(scroller));
  }, [enabled]);
  const visible = useVisibleLineWindow({ contentRef, viewport, lineCount: lines.length, enabled });

  // A selection would lose its end together with the row, so the groups where the last drags began and ended stay.
  const [heldStarts, setHeldStarts] = useState<readonly number[]>([]);
  const holdGroup = ({ target }: PointerEvent) => {
    const start =
      enabled && target instanceof Element && target.closest('[data-start]')?.getAttribute('data-start');
    if (start) setHeldStarts((held) => [...held.slice(-3), Number(start)]);
  };

  const size = groupSizeFor(lines.length);
  const firstDrawn = visible.start - (visible.start % size);
  const guides = computeIndentGuides(lines.slice(firstDrawn, visible.end), tabSize);
  const groups = [];
  for (let start = 0; start < lines.length; start += size) {
    const isDrawn = start >= firstDrawn && start < visible.end;
    const unseenGuides = heldStarts.includes(start) ? [] : null;
    groups.push(
      <LineGroup
        key={start}
        start={start}
        lines={lines.slice(start, start + size)}
        guides={isDrawn ? guides.slice(start - firstDrawn, start - firstDrawn + size) : unseenGuides}
        settings={settings}
      />,
    );
  }

  return (
    <CodeScroller ref={props.ref} lineCount={lines.length} {...settings}>
      <code ref={contentRef} onPointerDown={holdGroup} onPointerUp={holdGroup}>
        {groups}
      </code>
    </CodeScroller>
  );
}
