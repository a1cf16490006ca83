import { useContext } from 'react';
import type { AppLink } from '../../../../foundation/deeplink/appLinks.ts';
import { useIsOnePasswordBrokered } from '../../../client/integrations/credentials/useIsOnePasswordBrokered.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { appLinkOpenAction } from './appLinkOpenAction.ts';
import { describeDestination } from './destinationPreviews.ts';
import { LinkDestinationChip } from './LinkDestinationChip.tsx';

/** What the plugin does depends on the account. */
export function OnePasswordLinkChip({ link, botLabel }: { link: AppLink; botLabel: string }) {
  const say = useTranslate();
  const shell = useContext(ShellActionsContext);
  const isOnePasswordBrokered = useIsOnePasswordBrokered();
  const preview = describeDestination(link, { say, agent: undefined, botLabel, isOnePasswordBrokered });
  if (!preview) return botLabel;
  return <LinkDestinationChip preview={preview} open={appLinkOpenAction(link, shell, undefined)} />;
}
