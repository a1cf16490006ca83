import type { CallFacts } from './callFacts.ts';
import { firstNameOf, oneLine } from './greeting.ts';

const LINE_BREAK = /\r\n|[\r\n\u2028\u2029]/;

/** The facts of one call, for the rules below them to refer to. */
export function thisCall(facts: CallFacts): string {
  const { agentName, userName, description = '', spokenLanguage, surface } = facts;
  const firstName = firstNameOf(userName);
  const about = description.trim();
  return [
    '## This call',
    `Your name: ${oneLine(agentName)}`,
    ...(firstName === null ? [] : [`Their first name: ${firstName}`]),
    ...(about === '' ? [] : ['Description:', ...about.split(LINE_BREAK).map((line) => `> ${line}`)]),
    ...(spokenLanguage ? [`Language: ${oneLine(spokenLanguage)}`] : []),
    ...(surface ? [`Surface: ${oneLine(surface)}`] : []),
    `Speed setting: ${facts.hasSpeedSetting ? 'shown' : 'not shown'}`,
    `Overheard updates: ${facts.hasOverheard ? 'on' : 'off'}`,
    `Work in flight: ${facts.context?.isWorking ? 'yes' : 'no'}`,
  ].join('\n');
}

/** So that the model can answer what day it is. */
export function currentTimeContextOf(startedAtMs: number, timeZone: string): string {
  const at = (options: Intl.DateTimeFormatOptions, locale = 'en-US') =>
    new Intl.DateTimeFormat(locale, { timeZone, ...options }).format(startedAtMs);
  const day = at({ weekday: 'long', month: 'long', day: 'numeric', year: 'numeric' });
  const time = at({ hour: 'numeric', minute: '2-digit', hour12: true, timeZoneName: 'short' });
  return [
    '# Current time',
    `${day} at ${time} (timezone ${timeZone})`,
    'That was when this call began; some time may have gone by since. It says nothing about where anybody is. This is background: don’t reply to it. Use it when they ask for the day or the date, and don’t mention it otherwise.',
    `Today's date: ${at({ year: 'numeric', month: '2-digit', day: '2-digit' }, 'en-CA')}`,
  ].join('\n');
}
