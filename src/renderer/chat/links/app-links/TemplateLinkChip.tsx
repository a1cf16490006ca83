import { useContext } from 'react';
import type { AppLink } from '../../../../foundation/deeplink/appLinks.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useBotTemplateImport } from '../../../client/templates/useBotTemplate.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { appLinkOpenAction } from './appLinkOpenAction.ts';
import { describeDestination } from './destinationPreviews.ts';
import { LinkDestinationChip } from './LinkDestinationChip.tsx';

interface TemplateLinkChipProps {
  link: Extract<AppLink, { route: 'bot-template' }>;
  botLabel: string;
}

/** Shows the template's name once that is known, and the Bot's words until then. */
export function TemplateLinkChip({ link, botLabel }: TemplateLinkChipProps) {
  const say = useTranslate();
  const shell = useContext(ShellActionsContext);
  const found = shownValue(useBotTemplateImport(link.id).read);
  const preview = describeDestination(link, { say, agent: undefined, botLabel });
  if (!preview || found?.kind === 'refused') return botLabel;
  return (
    <LinkDestinationChip
      preview={{ ...preview, title: found?.view.name || botLabel || preview.title, byline: preview.title }}
      open={appLinkOpenAction(link, shell, undefined)}
    />
  );
}
