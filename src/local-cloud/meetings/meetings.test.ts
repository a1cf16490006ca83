import { expect, onTestFinished, test } from 'vitest';
import { AgentsMethods } from '../../proto/duzaziru/v1/agents_pb.js';
import { ChatTurnsMethods } from '../../proto/duzaziru/v1/chat_turns_pb.js';
import { MeetingsMethods } from '../../proto/duzaziru/v1/meetings_pb.js';
import { startLocalCloud } from '../startLocalCloud.ts';
import { hastyClock, openTestApp } from '../testing/testApp.ts';
import { botIds } from '../world/setup/startingIds.ts';

const agentId = botIds.atlas;

test('people who can only use a Bot can’t see or end other people’s meetings', async () => {
  const cloud = await startLocalCloud({ clock: hastyClock, newAccounts: { bots: 'everyday' } });
  onTestFinished(() => cloud.stop());
  const signIn = async (email: string) => {
    const app = await openTestApp(cloud, { email });
    return {
      ...app.client('OrvoBotService', AgentsMethods),
      ...app.client('OrvoBotService', ChatTurnsMethods),
      ...app.client('OrvoBotService', MeetingsMethods),
    };
  };
  const manager = await signIn('ada@example.test');
  const user = await signIn('ines@harbour.example');
  await manager.sendOrvoBotUserMessage({ agentId, text: 'meeting', messageId: 'm1' });
  const listed = async () => (await manager.listOrvoBotAgentMeetings({ agentId, fresh: true })).meetings;
  await expect.poll(listed).toHaveLength(1);
  const [{ meetingId } = { meetingId: '' }] = await listed();

  expect(await user.listOrvoBotAgentMeetings({ agentId })).toMatchObject({ visible: false, meetings: [] });
  const meeting = { agentId, meetingId };
  await expect(user.leaveOrvoBotServerMeeting(meeting)).rejects.toThrow('isn’t at that meeting');
  await expect(
    user.updateOrvoBotMeetingSettings({ ...meeting, settings: { shouldCameraOn: true } }),
  ).rejects.toThrow('isn’t at that meeting');
  expect(await listed()).toMatchObject([
    { meetingId, status: expect.not.stringMatching('ENDED'), settings: {} },
  ]);
});
