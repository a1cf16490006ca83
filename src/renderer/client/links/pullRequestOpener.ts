import { useEffect } from 'react';
import { resolvePullRequestLink } from '../../../foundation/model/links/pullRequestLinks.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../useClient.tsx';
import { type LinkOpener, useLinkOpener } from './linkOpener.ts';

/** Opens a pull request where the user's team reviews them or, until that is known, where its link says. */
export function usePullRequestOpener(): LinkOpener {
  const { prReview } = useClient();
  const openLink = useLinkOpener();
  useEffect(() => void prReview.load(), [prReview]);
  return (prUrl) => {
    const destination = shownValue(prReview.snapshots.get())?.destination ?? 'github';
    openLink(resolvePullRequestLink({ destination, prUrl }));
  };
}
