import { useMemo } from 'react';
import type { SocialProfile } from '../../../../card-formats/zell/zell.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export function useZellFormats() {
  const { say, locale } = useTexts();
  return useMemo(
    () => ({
      count: (count: number) =>
        count.toLocaleString(locale, {
          notation: 'compact',
          maximumFractionDigits: 1,
          roundingMode: 'trunc',
        }),
      joined: (atMs: number) => say(text.joined, { date: dateText(atMs, 'month', locale) }),
      posted: (atMs: number) => dateText(atMs, 'date', locale),
      followedBy({ users, total = 0 }: NonNullable<SocialProfile['followedBy']>) {
        const more = total - users.length;
        const list = new Intl.ListFormat(locale, more > 0 ? { type: 'unit', style: 'short' } : {});
        const names = list.format(users.map(({ name }) => name));
        return more > 0 ? say(text.followedByMore, { names, more }) : say(text.followedBy, { names });
      },
    }),
    [say, locale],
  );
}
