import type { useCredentialConnection } from '../../../client/integrations/credentials/useCredentialConnection.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { captureError } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { refusalTextOf } from './refusalText.ts';

export interface PluginNotice {
  kind: 'error' | 'status';
  text: string;
}

interface IntegrationSwitchLinkProps {
  /** Whether the link offers the previous integration. */
  usePreviousIntegration: boolean;
  mutations: Pick<ReturnType<typeof useCredentialConnection>, 'setPreviousIntegration' | 'isPending'>;
  onNotice(notice: PluginNotice | null): void;
}

export function IntegrationSwitchLink({
  usePreviousIntegration,
  mutations: { setPreviousIntegration, isPending },
  onNotice,
}: IntegrationSwitchLinkProps) {
  const say = useTranslate();
  const change = async () => {
    onNotice(null);
    try {
      await setPreviousIntegration.run(usePreviousIntegration);
    } catch (error) {
      captureError(error, { area: 'settings-onepassword' });
      onNotice({ kind: 'error', text: refusalTextOf(error) ?? say(sharedText.actionFailed) });
    }
  };
  return (
    <KitText as="p" level="label" color="secondary">
      <button
        type="button"
        className="tamb-plugins-detail__link"
        disabled={isPending}
        onClick={() => void change()}
      >
        {say(usePreviousIntegration ? text.useServiceAccount : text.useOfficial)}
      </button>
    </KitText>
  );
}

export const PluginNoticeLine = ({ notice }: { notice: PluginNotice | null }) =>
  notice && (
    <KitText
      as="p"
      role={notice.kind === 'error' ? 'alert' : 'status'}
      color={notice.kind === 'error' ? 'red' : 'secondary'}
    >
      {notice.text}
    </KitText>
  );
