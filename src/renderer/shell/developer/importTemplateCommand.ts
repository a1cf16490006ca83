import { shareIdOfLink } from '../../../foundation/deeplink/templateLinks.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { BOT_TEMPLATE_SHARE_ID_PATTERN } from '../../../foundation/model/bots/botTemplate.ts';
import type { PaletteCommand } from '../../client/paletteCommand.ts';
import { text } from './messages.ts';
import { submenu } from './overrideCommands.ts';

/** From a share id, or from a template link that carries nothing else. */
export function parseTemplateShareId(pasted: string): string | null {
  const given = pasted.trim();
  return BOT_TEMPLATE_SHARE_ID_PATTERN.test(given) ? given : shareIdOfLink(given);
}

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
