import type { CanvasConnectorOutcome } from '../../../contracts/host/pages.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { pageConnectorCallText } from './connectorCalls.ts';
import { text } from './messages.ts';
import { pressTargetOf } from './pressKeys.ts';
import './canvasPage.css';

/** Shows the calls of a page's buttons that are still running, or that got no clear answer. */
export function PagePressNotices({ canvasId }: { canvasId: string }) {
  const texts = useTexts();
  const { pagePresses } = useClient();
  const { presses } = useStore(pagePresses.snapshots);
  const own = [...presses].flatMap(([key, press]) => {
    const target = pressTargetOf(key);
    return target?.canvasId === canvasId ? [{ key, press, connectorName: target.connector }] : [];
  });
  if (own.length === 0) return null;
  return (
    <div className="tamb-page-presses" role="status">
      {own.map(({ key, press, connectorName }) => (
        <div key={key}>
          <div>
            <KitText as="p" level="label">
              {press.phase === 'calling'
                ? texts.say(text.calling, { connectorName })
                : pageConnectorCallText(
                    texts,
                    { outcome: press.outcome as CanvasConnectorOutcome },
                    connectorName,
                  )}
            </KitText>
            {press.instruction && (
              <KitText as="p" level="label" color="tertiary" dir="auto">
                {press.instruction}
              </KitText>
            )}
          </div>
          {press.phase === 'unconfirmed' && (
            <IconButton
              size="sm"
              icon="x"
              aria-label={texts.say(text.dismiss)}
              onClick={() => pagePresses.dismiss(key, press.pressId)}
            />
          )}
        </div>
      ))}
    </div>
  );
}
