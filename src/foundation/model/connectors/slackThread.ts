export interface SlackThreadRef {
  team: string;
  channel: string;
  threadTs: string;
}

/** The form of each part of a reference. Each matches a whole text. */
export const slackThreadForms = {
  team: /^T[A-Z0-9]{1,254}$/,
  channel: /^[CDG][A-Z0-9]{2,32}$/,
  threadTs: /^\d{1,16}\.\d{1,6}$/,
} as const;

const WEB_CLIENT = 'https://app.slack.com';

export function parseSlackThreadRef(parts: {
  team?: string | undefined;
  channel?: string | undefined;
  threadTs?: string | undefined;
}): SlackThreadRef | undefined {
  const { team = '', channel = '', threadTs = '' } = parts;
  const isReference =
    slackThreadForms.team.test(team) &&
    slackThreadForms.channel.test(channel) &&
    slackThreadForms.threadTs.test(threadTs);
  return isReference ? { team, channel, threadTs } : undefined;
}

export function slackThreadUrl(thread: SlackThreadRef): string {
  const [team, channel, threadTs] = [thread.team, thread.channel, thread.threadTs].map(encodeURIComponent);
  return `${WEB_CLIENT}/client/${team}/${channel}/thread/${channel}-${threadTs}`;
}
