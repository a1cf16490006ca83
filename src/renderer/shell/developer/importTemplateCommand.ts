import type { Texts } from '../../../foundation/messages/texts.ts';
import { isOwnSiteHost } from '../../../foundation/model/links/referenceLinks.ts';
import type { PaletteCommand } from '../../client/paletteCommand.ts';
import { text } from './messages.ts';
import { submenu } from './overrideCommands.ts';

const SHARE_ID = /^[\w-]{21}$/;
const LONGEST_LINK = 2048;
const WEB_PATH = /^\/(?:orvo-bot|tamb)\/link\/v1\/bot-template$/;

/** From a share id, or from a template link that carries nothing else. */
export function parseTemplateShareId(pasted: string): string | null {
  const given = pasted.trim();
  if (SHARE_ID.test(given)) return given;
  const url = given.length > LONGEST_LINK ? null : URL.parse(given);
  if (!url || url.username || url.password || url.port || given.includes('#')) return null;
  const isWebLink = url.protocol === 'https:' && isOwnSiteHost(url.hostname) && WEB_PATH.test(url.pathname);
  const isAppLink = /^(?:orvobot|tamb):\/\/app\/v1\/bot-template\?/.test(url.href);
  const id = url.searchParams.get('id') ?? '';
  const expected = url.searchParams.get('open') === '1' ? 2 : 1;
  return (isWebLink || isAppLink) && url.searchParams.size === expected && SHARE_ID.test(id) ? id : null;
}

// LATER(templates): `commands.ts` offers it, with the action that imports.
export function importTemplateCommand(
  importTemplate: (shareId: string) => void,
  { say }: Texts,
): PaletteCommand {
  const look = { label: say(text.importTemplate), icon: 'link' } as const;
  return submenu({
    ...look,
    id: 'import-template',
    keywords: ['import', 'template', 'share', 'deeplink', 'orvobot', 'bot-template', 'dev'],
    detail: say(text.developer),
    group: 'developer',
    placeholder: say(text.templatePlaceholder),
    emptyLabel: say(text.pasteTemplate),
    emptyHint: say(text.templateHint),
    resolveChildren(typed) {
      const shareId = parseTemplateShareId(typed);
      return shareId === null
        ? []
        : [
            {
              ...look,
              id: 'import-template:submit',
              keywords: [],
              detail: shareId,
              run: () => importTemplate(shareId),
            },
          ];
    },
  });
}
