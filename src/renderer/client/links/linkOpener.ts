import { use, useMemo } from 'react';
import { shareIdOfLink } from '../../../foundation/deeplink/templateLinks.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { ShellActionsContext } from '../shellActions.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { useClient } from '../useClient.tsx';

export type LinkOpener = (url: string) => void;

/** The pages' only way to open an address outside the app. The host judges the address. */
export const createLinkOpener =
  (desktop: Pick<DesktopClient, 'openExternal'>): LinkOpener =>
  (url) =>
    reportOutcome('open-link', desktop.openExternal({ url }));

/** A template's web page would only lead back into the app, so it opens here. */
export function useLinkOpener(): LinkOpener {
  const { desktop } = useClient();
  const importBotTemplate = use(ShellActionsContext)?.importBotTemplate;
  return useMemo(
    () => (url) => {
      const shareId = shareIdOfLink(url);
      if (shareId !== null && importBotTemplate) importBotTemplate(shareId);
      else createLinkOpener(desktop)(url);
    },
    [desktop, importBotTemplate],
  );
}
