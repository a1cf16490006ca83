import { VoiceCallAddress, VoiceCallSpokenText } from '../../foundation/voice-call/callAddress.ts';
import { phoneQuestion } from '../agent-requests/userForms.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { createVoiceCalls } from './calls.ts';
import { searchForCall } from './callSearch.ts';
import { voiceCallMethods } from './harness.ts';
import { createOutboundCalls } from './outboundCalls.ts';

/** The tool with which the Bots here send messages, written and spoken. */
const WRITING_TOOL = 'send_message';

/** What can go wrong with voice calls. */
export interface VoiceHabits {
  /** The week's usage is spent: no call begins or is taken up again. */
  isUsageSpent?: boolean;
}

/** Spoken calls with Bots, and phone calls that Bots place. */
export function voiceArea(parts: CloudParts): CloudArea {
  const { speech, habits } = parts;
  const calls = createVoiceCalls(parts);
  const outbound = createOutboundCalls(parts);

  const disturbances: Readonly<Record<string, Script>> = {
    cut: (turn) => void speech.disturb(turn.account, 'cut'),
    end: (turn) => void speech.disturb(turn.account, 'refused'),
    silence: (turn) => void speech.disturb(turn.account, 'silent'),
    forget: (turn) => speech.forget(turn.account),
    limit: (turn) => {
      habits.voice = { ...habits.voice, isUsageSpent: !habits.voice?.isUsageSpent };
      return turn.say(
        habits.voice.isUsageSpent
          ? 'This week’s usage is now spent. Try to call me, then write `call limit` again to get it back.'
          : 'You can call me again.',
      );
    },
    news(turn) {
      const { account, prompt } = turn;
      const text = turn.rest.replace(/^news\s*/, '') || 'The parcel has arrived.';
      const callId = calls.newest(account, prompt.agentId)?.callId;
      if (callId === undefined) return turn.say(text);
      const refusal = calls.tell(account, callId, 'outcome', text);
      if (!refusal) return;
      const address = VoiceCallAddress.address(callId);
      const summary = VoiceCallSpokenText.reason(refusal, address, WRITING_TOOL);
      turn.transcript.append({ kind: 'tool-call', name: WRITING_TOOL, status: 'failed', summary });
      return turn.say(text);
    },
  };

  return {
    methods: [voiceCallMethods(parts, calls, outbound)],
    commands: checkedCommands({
      recordVoiceCall({ record }, { account }) {
        calls.record(account, record);
        return null;
      },
      getVoiceCall: ({ callId }, { account }) => calls.read(account, callId),
      setVoiceCallPresence(presence, { account }) {
        calls.setPresence(account, presence);
        return null;
      },
      nudgeVoiceCall(task, { account }) {
        const refusal = calls.handTask(account, task);
        return refusal ? { relay: 'refused', refusal } : { relay: 'accepted' };
      },
      searchConversation: ({ agentId, ...search }, { account }) =>
        searchForCall(account, calls, agentId, search),
    }),
    gates: {
      tamb_team_bot_voice_available: true,
      tamb_voice_call_overheard: true,
      tamb_voice_call_settings_for_teammates: true,
      tamb_voice_call_transfer: true,
      tamb_voice_resumption: true,
    },
    scripts: {
      Calls: {
        phone: (turn) => (turn.rest.startsWith('call') ? outbound.place(turn) : phoneQuestion(parts)(turn)),
        call: (turn) => (disturbances[turn.rest.split(' ', 1)[0] ?? ''] ?? callHelp)(turn),
      },
    },
  };
}

const callHelp: Script = (turn) =>
  turn.say(
    'Press the phone button to call me. `call cut` breaks the line, and `call limit` spends your usage.',
  );
