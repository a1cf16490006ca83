import type { Editor } from '@tiptap/core';
import { Selection } from '@tiptap/pm/state';
import { isEmptyParagraph, type SourceBlock } from './sourceBlocks.ts';
import {
  type MarkdownContext,
  markdownContextOf,
  type ParsedBlock,
  parseMarkdownSegment,
} from './parseSegment.ts';
import { SEGMENT_SIZES, type SegmentSizes, splitMarkdownSegments } from './segments.ts';

export interface MarkdownLoadOptions extends SegmentSizes {
  /** After this long, a slice lets the page do other things. */
  sliceBudgetMs: number;
  /** Runs what puts the content into the editor. */
  runGuarded(run: () => void): void;
  /** Runs something soon, and returns what cancels it. */
  schedule(run: () => void): () => void;
  now(): number;
}

const defaults: MarkdownLoadOptions = {
  ...SEGMENT_SIZES,
  sliceBudgetMs: 8,
  runGuarded: (run) => run(),
  schedule(run) {
    const channel = new MessageChannel();
    channel.port1.onmessage = () => {
      channel.port1.close();
      run();
    };
    channel.port2.postMessage(null);
    return () => channel.port1.close();
  },
  now: () => performance.now(),
};

export interface MarkdownLoad {
  cancel(): void;
  readonly isDone: boolean;
}

/**
 * Reads a text piece by piece, and shows it once all of it is read. Its lines have to end with line feeds. `onDone`
 * gets the blocks with their nodes.
 */
export function loadMarkdownInSlices(
  editor: Editor,
  markdown: string,
  onDone: (blocks: readonly SourceBlock[]) => void,
  options: Partial<MarkdownLoadOptions> = {},
): MarkdownLoad {
  const { schedule, now, sliceBudgetMs, runGuarded, ...sizes } = { ...defaults, ...options };
  const blocks: ParsedBlock[] = [];
  let reading: { segments: string[]; context: MarkdownContext; next: number } | null = null;
  let cancelPending: (() => void) | null = null;
  let isOver = false;
  let isDone = false;

  const slice = () => {
    cancelPending = null;
    if (isOver) return;
    const startedAt = now();
    reading ??= begin(markdown, sizes);
    const { segments, context } = reading;
    do {
      const index = reading.next++;
      const isLast = reading.next === segments.length;
      const text = segments[index]! + (isLast ? '' : '\n');
      blocks.push(...parseMarkdownSegment(editor, text, context, index === 0));
    } while (reading.next < segments.length && now() - startedAt < sliceBudgetMs);
    if (reading.next < segments.length) cancelPending = schedule(slice);
    else finish();
  };
  const finish = () => {
    isOver = true;
    isDone = true;
    runGuarded(() => replaceContent(editor, blocks));
    onDone(withNodes(editor, blocks));
  };
  cancelPending = schedule(slice);
  return {
    cancel() {
      isOver = true;
      cancelPending?.();
    },
    get isDone() {
      return isDone;
    },
  };
}

function begin(markdown: string, sizes: SegmentSizes) {
  return { segments: splitMarkdownSegments(markdown, sizes), context: markdownContextOf(markdown), next: 0 };
}

function replaceContent(editor: Editor, blocks: readonly ParsedBlock[]): void {
  const content = blocks.flatMap(({ nodes }) => nodes);
  const { state, schema, view } = editor;
  const nodes = content.map((node) => schema.nodeFromJSON(node));
  const { tr } = state;
  if (nodes.length > 0) tr.replaceWith(0, state.doc.content.size, nodes);
  else tr.delete(0, state.doc.content.size);
  tr.setSelection(Selection.atStart(tr.doc)).setMeta('preventUpdate', true).setMeta('addToHistory', false);
  view.dispatch(tr);
}

/** Gives each block the editor's own nodes, which later tell what has changed. */
export function withNodes(editor: Editor, blocks: readonly ParsedBlock[]): SourceBlock[] {
  const children = editor.state.doc.children.filter((node) => !isEmptyParagraph(node));
  let at = 0;
  return blocks.map(({ nodes, source, tail }) => ({
    nodes: children.slice(at, (at += nodes.length)),
    source,
    tail,
  }));
}
