import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useToastOnceClosed } from '../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** For a connector that comes with the user's account of the product: it can't be removed, only switched off. */
export function ConnectorEnableToggle({ server }: { server: McpServerSummary }) {
  const say = useTranslate();
  const { mcp } = useClient();
  const toastOnceClosed = useToastOnceClosed();
  const textOf = (error: unknown) =>
    error instanceof ClientError && error.failure.code === 'mcp-server/refused'
      ? error.message
      : say(text.saveFailed);
  const { attempt, isPending, failure } = useAction((enabled: boolean) =>
    mcp.setEnabled({ serverId: server.id, enabled }).catch((error: unknown) => {
      captureError(error, { area: 'orvo-connector-toggle', level: 'warning' });
      toastOnceClosed(textOf(error), server.name);
      throw error;
    }),
  );
  return (
    <>
      {failure !== null && (
        <KitText role="alert" level="label" color="red">
          {textOf(failure)}
        </KitText>
      )}
      <KitSwitch
        size="md"
        label={say(text.enableNamed, { 0: server.name })}
        isChecked={server.disabledByUser !== true}
        isDisabled={isPending}
        onToggle={(isOn) => void attempt(isOn)}
      />
    </>
  );
}
