const HARMLESS_FIELDS = ['to', 'cc', 'bcc', 'subject', 'body'];

/** Mail programs take more from an address than a mail's texts: "attach" sends any file of the user along. */
export function safeMailAddress({ pathname, search }: URL): string {
  const fields = search
    .slice(1)
    .split('&')
    .filter((field) => HARMLESS_FIELDS.some((name) => field.toLowerCase().startsWith(`${name}=`)))
    .map((field) => field.replace(/(?<==).*/s, withoutSeparators));
  return `mailto:${withoutSeparators(pathname)}${fields.length > 0 ? '?' : ''}${fields.join('&')}`;
}

/** Some programs begin a new field at any of these, wherever it stands. */
const withoutSeparators = (text: string) => text.replaceAll(/[&?;=]/g, encodeURIComponent);
