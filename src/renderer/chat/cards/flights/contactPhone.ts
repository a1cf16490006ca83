/** The calling codes of one and of two digits, by ITU-T E.164. All others have three. */
const CALLING_CODE = /^(?:[17]|2[07]|3[0-469]|4[013-9]|5[1-8]|6[0-6]|8[1246]|9[0-58]|\d{3})/;

export function formatFlightContactPhone(phone: string): string {
  if (!/^\+\d{7,15}$/.test(phone)) return phone;
  const code = CALLING_CODE.exec(phone.slice(1))?.[0] ?? '';
  const national = phone.slice(1 + code.length);
  if (code === '1' && national.length === 10) return `+1 ${national.replace(/(...)(...)/, '$1-$2-')}`;
  return `+${code} ${national.replace(/\d{3}(?=\d{2})/g, '$& ')}`;
}
