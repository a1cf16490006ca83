import { unreachable } from '../../../foundation/errors/unreachable.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export type Byline = { kind: 'owner'; name: string } | { kind: 'draft' } | { kind: 'published' };

/** Names the owner of a shared Bot or template, or says whether it is published. */
export function TemplateByline({ byline }: { byline: Byline }): string {
  const say = useTranslate();
  switch (byline.kind) {
    case 'owner':
      return say(text.byOwner, { ownerName: byline.name });
    case 'draft':
      return `${say(text.draft)} · ${say(text.onlyYou)}`;
    case 'published':
      return say(text.publishedToTeam);
    default:
      return unreachable(byline);
  }
}
