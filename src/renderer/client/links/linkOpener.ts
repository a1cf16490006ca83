import { useMemo } from 'react';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { useClient } from '../useClient.tsx';

export type LinkOpener = (url: string) => void;

/** The pages' only way to open an address outside the app. The host judges the address. */
export const createLinkOpener =
  (desktop: Pick<DesktopClient, 'openExternal'>): LinkOpener =>
  (url) =>
    reportOutcome('open-link', desktop.openExternal({ url }));

export function useLinkOpener(): LinkOpener {
  const { desktop } = useClient();
  return useMemo(() => createLinkOpener(desktop), [desktop]);
}
