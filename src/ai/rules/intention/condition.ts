const conditions = [
  /(?:如果|要是|假如|假使|倘若|若是?|只要|万一)(?<condition>[^,]+?)(?:的话)?(?:[,就那便]+|(?=提醒|记得))(?<wish>.+)/,
  /^(?<condition>[^,]+?)的话,?(?:就|那就)?(?<wish>.+)/,
  /^(?<condition>[^,]{1,12}(?:有空|没事|没安排|不下雨|不下雪|天气好|天晴)),?就(?<wish>.+)/,
];
export const freeTime = /(?:我|都|还|正好)*(?:有空|空闲|空着|没事|没安排|有时间|不忙|没有?[会课]|不开会).*$/;
const weather = /雨|雪|晴|太阳|天气|风|霾/;

/** Splits 如果明天不下雨就安排爬山 into 明天不下雨 and 安排爬山. Null for a text without such a condition. */
export function conditionIn(text: string): { readonly condition: string; readonly wish: string } | null {
  for (const pattern of conditions) {
    const { condition = '', wish = '' } = pattern.exec(text)?.groups ?? {};
    const isKnown = weather.test(condition) || freeTime.test(condition);
    if (isKnown && !/怎么|吗$|[?]$|什么/.test(wish)) return { condition, wish };
  }
  return null;
}
