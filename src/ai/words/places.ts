/** Words after which a place is named: 地点：三楼. */
export const placeLabel = '(?:地[点址方]|会议室|教室|会场|场地|位置)';
/** Ends of names of places: 三楼会议室, 奥体中心, 301. */
export const endOfPlace = String.raw`(?:[厅室堂楼馆店院校站园场](?!\d)|[银琴]行|[影商]城|[酒网茶]吧|中心|广场|酒店|大厦|公司|机场|小区|线上|[a-z]座|\d[层号栋座]|[a-z]?\d{3,4})`;
