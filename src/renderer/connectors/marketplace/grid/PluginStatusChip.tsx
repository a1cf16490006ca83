import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import type { McpStatusDetail } from '../../../../foundation/mcp/serverStatus.ts';
import { mcpStatusText } from '../../../client/integrations/mcp/connectorTexts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { serverStatusLabel } from '../../card/serverStatusLabel.ts';
import './grid.css';
import { text } from './messages.ts';

type Tone = 'connected' | 'warn' | 'danger' | 'neutral';

const tones: Record<McpServerSummary['status'], Tone> = {
  connected: 'connected',
  needsAuth: 'warn',
  needsGrant: 'warn',
  error: 'danger',
  initializing: 'neutral',
  disconnected: 'neutral',
  disabledByTeamAdminPolicy: 'neutral',
};

/** These say more than the status itself, and are short. */
const SHOWN_IN_FULL: ReadonlySet<McpStatusDetail['kind']> = new Set(['sign_in_pending']);

/** A server's status, in a word or two. The reason shows under the pointer. */
export function PluginStatusChip({ server }: { server: McpServerSummary }) {
  const texts = useTexts();
  const { say } = texts;
  const { status, statusDetail, disabledByUser, needsPluginSetup, transport, hasDefaultSlotToken } = server;
  const own = needsPluginSetup ? text.needsSetup : disabledByUser ? text.turnedOff : null;
  const tone = needsPluginSetup ? 'warn' : own ? 'neutral' : tones[status];
  const detail = mcpStatusText(statusDetail, texts, { stdioLaunchHints: transport === 'stdio' });
  const full = statusDetail && SHOWN_IN_FULL.has(statusDetail.kind) ? detail : null;
  return (
    <span
      role="status"
      className="tamb-plugins__status"
      data-status={status}
      data-tone={tone}
      title={detail ?? undefined}
    >
      {own
        ? say(own)
        : (full ?? serverStatusLabel(say, status, hasDefaultSlotToken ? 'authorize' : 'connect'))}
    </span>
  );
}
