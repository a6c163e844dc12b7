/**
 * Lists the activities for which a lucky day can be sought, grouped by category, each with a
 * sentence that explains it. The groups are written as compact records and turned into arrays of
 * objects once, when the module loads. An activity may stand in several categories, and its name
 * is what the search later looks for in the almanac.
 */
export interface AuspiciousActivity {
  /** The activity in the words of the almanac. */
  readonly name: string;
  readonly description: string;
}

interface AuspiciousActivityCategory {
  readonly name: string;
  readonly activities: readonly AuspiciousActivity[];
}

/**
 * Descriptions with a constant belong to activities that stand both under 热门 and in a category of
 * their own, so the two places keep the same words. 订盟 is also listed twice, but with a different
 * text in each place, and so has no constant.
 */
const wedding = '男娶女嫁，举行结婚大典的吉日。';
const movingIn = '迁入新居、乔迁之喜的吉日。';
const gathering = '宴请亲朋好友、聚会的吉日。';
const opening = '开业、开张营业的吉日。';
const travel = '远行、出差、旅游的吉日。';
const property = '购置房产、田产的吉日。';
const building = '建造房屋、修缮屋顶的吉日。';
const blessing = '祈求福祉、举行祈福仪式的吉日。';

/**
 * The order written here is the order on the page, for categories as well as activities. Within
 * one record a name can stand only once.
 */
const categories: readonly (readonly [name: string, activities: Readonly<Record<string, string>>])[] = [
  [
    '热门',
    {
      嫁娶: wedding,
      入宅: movingIn,
      会亲友: gathering,
      开市: opening,
      出行: travel,
      订盟: '订立婚约、结盟的吉日。',
      置产: property,
      盖屋: building,
      祈福: blessing,
    },
  ],
  [
    '婚姻',
    {
      嫁娶: wedding,
      纳采: '提亲、送聘礼的吉日。',
      纳媒: '请媒人撮合的吉日。',
      安床: '安置新婚床铺的吉日。',
      问名: '询问女方姓名八字以合婚的吉日。',
      合帐: '布置新房帷帐的吉日。',
    },
  ],
  [
    '生活',
    {
      会亲友: gathering,
      出行: travel,
      扫舍: '打扫房屋、大扫除的吉日。',
      入学: '拜师求学、入学就读的吉日。',
      理发: '理发、剃头的吉日。',
      习艺: '学习技艺、拜师学艺的吉日。',
      伐木: '指砍伐树木、修剪花木花枝。',
      栽种: '种植花草树木、农作物的吉日。',
      求医: '就医问诊、求医治病的吉日。',
      探病: '探望病人的吉日。',
      针灸: '施针灸治疗的吉日。',
      移徙: '搬家迁居的吉日。',
    },
  ],
  [
    '工商',
    {
      开市: opening,
      开仓: '开仓出货、启仓的吉日。',
      出货财: '发出货物、财物的吉日。',
      赴任: '赴职上任、走马到任的吉日。',
      订盟: '订立合同、结盟的吉日。',
      纳财: '收受财物、签订合同的吉日。',
      立券: '签订契约、立合同的吉日。',
      交易: '买卖交易的吉日。',
      置产: property,
    },
  ],
  [
    '建筑',
    {
      入宅: movingIn,
      盖屋: building,
      开渠: '开凿沟渠、水道的吉日。',
      动土: '破土动工、建筑奠基的吉日。',
      作灶: '修建灶台的吉日。',
      造仓: '建造仓库的吉日。',
      作梁: '安装大梁、主梁的吉日。',
      上梁: '建筑物安装屋顶横梁的吉日。',
      掘井: '挖掘水井的吉日。',
    },
  ],
  [
    '祭祀',
    {
      祭祀: '祭祖先、神明的吉日。',
      求嗣: '祈求子嗣、求子的吉日。',
      开光: '为佛像、神像开光的吉日。',
      祈福: blessing,
      入殓: '将遗体放入棺木的吉日。',
      安葬: '下葬安厝的吉日。',
      安香: '安置香炉、神位的吉日。',
      修坟: '修缮坟墓的吉日。',
      行丧: '出殡发丧的吉日。',
    },
  ],
];

export const auspiciousActivityCatalogue: readonly AuspiciousActivityCategory[] = categories.map(
  ([name, activities]) => ({
    name,
    activities: Object.entries(activities).map(([name, description]) => ({ name, description })),
  }),
);
