import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  minuteOfHour: { text: ':{minute}', context: 'after “every hour at”' },
  blank: 'Cron …',
  asWritten: 'Cron {expression}{zone}',
  firstTimeOnly: '{schedule}, the first time only',
  zone: ' ({name})',
  range: '{first}–{last}',
  ordinal: '{rank, select, one {{day}st} two {{day}nd} few {{day}rd} other {{day}th}}',
  nthWeekday: '{week, select, w1 {first} w2 {second} w3 {third} w4 {fourth} other {fifth}} {weekday}',
  everyDays: 'Every {amount, plural, one {day} other {# days}}',
  wrongCount: 'Invalid schedule: it has {count, plural, one {# field} other {# fields}} instead of five',
  wrongField:
    'Invalid schedule: “{given}” doesn’t fit {field, select, minute {the minute} hour {the hour} dayOfMonth {the day of the month} month {the month} other {the weekday}} ({least} to {most})',
  wrongZone: 'Invalid schedule: “{given}” isn’t a time zone',
  wrongInterval: 'Invalid schedule: an interval needs a number of minutes, hours or days',
  never: 'Invalid schedule: that date never comes',
});

export const exact = defineMessages({
  everyDay: 'Every day at {0}{zone}',
  onWeekdays: 'On weekdays at {0}',
  monthly: 'Monthly on the {0} at {1}',
  weekdays: 'Weekdays at {0}{zone}',
  weekends: 'Weekends at {0}{zone}',
  dayRange: '{0} at {1}{zone}',
  every: 'Every {0} at {1}{zone}',
  everyYear: { text: 'Every {0} at {1}{zone}', context: 'a date, once a year' },
  monthDays: 'On the {0} of every month at {1}{zone}',
  once: 'Once, on {0} at {1}{zone}',
  interval:
    '{frequency, select, minutes {Every {amount, plural, one {minute} other {# minutes}}} hours {Every {amount, plural, one {hour} other {# hours}}} hoursAtMinute {Every {amount, plural, one {hour at {atMinute}} other {# hours at {atMinute}}}} hourAtMinutes {Every hour at {atMinutes}} other {Every hour}}{dayKind, select, everyday {} weekdays { on weekdays} weekends { on weekends} weekdayrange {, {dayRange}} weekdaylist { on {dayList}} monthdays { on the {dayList} of every month} yearlydate { on {monthDay}} other {}}{windowKind, select, true {, {from} – {to}} other {}}{zone}',
});

/** The same, for runs that may begin a little late. */
export const approximate = defineMessages({
  everyDay: 'Every day around {0}{zone}',
  onWeekdays: 'On weekdays around {0}',
  monthly: 'Monthly on the {0} around {1}',
  weekdays: 'Weekdays around {0}{zone}',
  weekends: 'Weekends around {0}{zone}',
  dayRange: '{0} around {1}{zone}',
  every: 'Every {0} around {1}{zone}',
  everyYear: { text: 'Every {0} around {1}{zone}', context: 'a date, once a year' },
  monthDays: 'On the {0} of every month around {1}{zone}',
  once: 'Once, on {0} around {1}{zone}',
  interval:
    '{frequency, select, minutes {Every {amount, plural, one {minute} other {# minutes}}} hours {Every {amount, plural, one {hour} other {# hours}}} hoursAtMinute {Every {amount, plural, one {hour around {atMinute}} other {# hours around {atMinute}}}} hourAtMinutes {Every hour around {atMinutes}} other {Every hour}}{dayKind, select, everyday {} weekdays { on weekdays} weekends { on weekends} weekdayrange {, {dayRange}} weekdaylist { on {dayList}} monthdays { on the {dayList} of every month} yearlydate { on {monthDay}} other {}}{windowKind, select, true {, {from} – {to}} other {}}{zone}',
});
