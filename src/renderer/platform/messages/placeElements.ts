import { cloneElement, createElement, Fragment, type ReactElement, type ReactNode } from 'react';
import type { RenderedPart } from '../../../foundation/messages/renderMessage.ts';
import { reportOnce } from '../../../foundation/messages/reportOnce.ts';

export type MessageComponents = Readonly<Record<number, ReactElement>>;

interface OpenTag {
  index: number;
  content: ReactNode[];
}

const tags = /(<\/?\d+\/?>)/;
const tag = /^<(\/?)(\d+)(\/?)>$/;
const withoutContent = new Set([
  'area',
  'br',
  'col',
  'embed',
  'hr',
  'img',
  'input',
  'link',
  'source',
  'track',
  'wbr',
]);

/** Puts the caller's elements where the message has tags. A name that looks like a tag stays a name. */
export function placeElements(
  parts: readonly RenderedPart[],
  components: MessageComponents,
  messageId: string,
): ReactElement {
  const outermost: ReactNode[] = [];
  const open: OpenTag[] = [];
  const add = (...nodes: ReactNode[]) => (open.at(-1)?.content ?? outermost).push(...nodes);
  const refuse = (reason: string) => reportOnce(`The message "${messageId}" ${reason}`);

  const place = (index: number, content: ReactNode[]) => {
    const component = components[index];
    if (!component) return refuse(`has a tag <${index}>, but no element was given for it`);
    if (content.length > 0 && typeof component.type === 'string' && withoutContent.has(component.type))
      return refuse(`has text in the tag <${index}>, whose element can’t hold any`);
    add(cloneElement(component, undefined, ...content));
  };
  const close = () => {
    const closed = open.pop();
    if (closed) place(closed.index, closed.content);
  };

  for (const { text, isOurs } of parts) {
    for (const piece of isOurs ? text.split(tags) : [text]) {
      const [, isClosing, index, isAlone] = (isOurs && tag.exec(piece)) || [];
      if (index === undefined) add(piece);
      else if (isAlone) place(Number(index), []);
      else if (isClosing) close();
      else open.push({ index: Number(index), content: [] });
    }
  }
  while (open.length > 0) close();
  return createElement(Fragment, undefined, ...outermost);
}
