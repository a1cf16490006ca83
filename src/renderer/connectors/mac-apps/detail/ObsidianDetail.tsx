import { useEffect } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { text } from '../messages.ts';
import { LoadingControl, MacDetailSection } from '../pieces.tsx';

/** The folder of notes that Bots may use. */
export function ObsidianDetail() {
  const say = useTranslate();
  const { obsidianVault } = useClient();
  useEffect(() => void obsidianVault.load(), [obsidianVault]);
  const vault = shownValue(useStore(obsidianVault.snapshots));
  const choosing = useAction(obsidianVault.choose);
  const clearing = useAction(obsidianVault.clear);
  const path = vault?.path;
  const failure =
    (choosing.failure !== null && say(text.chooseFailed)) ||
    (clearing.failure !== null && say(text.saveFailed));
  return (
    <MacDetailSection label={say(text.access)}>
      <SettingLine
        label={say(text.vault)}
        description={path ? <bdi>{path}</bdi> : say(text.noVault)}
        failure={failure}
      >
        {vault ? (
          <>
            <Button
              size="sm"
              isPending={choosing.isPending}
              disabled={clearing.isPending}
              onClick={() => choosing.dispatch()}
            >
              {say(path ? text.change : text.choose)}
            </Button>
            {path && (
              <Button size="sm" isPending={clearing.isPending} onClick={() => clearing.dispatch()}>
                {say(text.remove)}
              </Button>
            )}
          </>
        ) : (
          <LoadingControl />
        )}
      </SettingLine>
    </MacDetailSection>
  );
}
