/*
 * Holds six example notes whose days are set by week and weekday, not by a distance from today.
 * That keeps them inside the two weeks for which seedDemoData leaves the examples in place,
 * whichever day the seeding falls on. They come last in seedDemoNotes, after eight everyday and
 * seven planning notes, and so get the ids -16 to -21.
 */
import type { DemoSeedClock } from '../demo_seed_clock.ts';
import type { ExampleNote } from './everyday_notes.ts';

/** Notes for what happens in this week and the next. */
export function notesOfTwoWeeks(clock: DemoSeedClock): readonly ExampleNote[] {
  // The first number is the week, 0 for this one and 1 for the next, and the second is the day in
  // it, up to 7. Seeded on day 3, dayInWeek(0, 5) is two days ahead and dayInWeek(1, 1) five.
  // Seeded on day 6, the former is already yesterday. The notes are not sorted by day, and sorting
  // them would give them other ids.
  return [
    {
      title: '客户演示高频问题与推荐回答',
      tag: '工作',
      colorValue: 0xfffff3cd,
      isStar: true,
      date: clock.dayInWeek(0, 5),
      content: `
        <h2>最先回答的三个问题</h2>
        <ol>
          <li><strong>这些数据是真的吗？</strong>都是放在本机的示例，可以随意修改和删除。</li>
          <li><strong>会不会混进正式数据？</strong>不会。示例不会上传，离开演示就看不到了。</li>
          <li><strong>没有网络还能用什么？</strong>日历、待办、便签和提醒都照常使用。</li>
        </ol>
        <h3>建议讲解顺序</h3>
        <p>先看今天，再看这一周，最后新建一条日程。客户动手之后，问题自然就来了。</p>`,
    },
    {
      title: '续约工作坊决策清单：哪些能让、哪些不能让',
      tag: '工作',
      colorValue: 0xffd6f5ff,
      date: clock.dayInWeek(1, 3),
      content: `
        <h2>可以让</h2>
        <ul>
          <li>付款分两期</li>
          <li>增加一次现场培训</li>
          <li>合同期从三年改为两年</li>
        </ul>
        <h2>不能让</h2>
        <ul>
          <li>没有期限的定制开发</li>
          <li>把响应时间写成“立即”</li>
        </ul>
        <p><strong>拿不准时：</strong>先记下对方真正担心的事，第二天上午再答复。</p>`,
    },
    {
      title: '两周家庭协同表：体检、春游、纪念日和生日都怎么排',
      tag: '家庭',
      colorValue: 0xfffff8e1,
      date: clock.dayInWeek(0, 7),
      content: `
        <h2>谁负责什么</h2>
        <ul>
          <li>父母体检：我陪同，提前一天提醒空腹</li>
          <li>孩子春游：妈妈准备零食，我准备雨衣和湿巾</li>
          <li>纪念日：订安静一点的餐厅，不用太远</li>
          <li>生日：礼物提前三天买好，卡片让孩子画</li>
        </ul>
        <h3>如果撞在一起</h3>
        <p>体检不改期，其他都可以挪。有变化先在家庭群里说一声，再改日历。</p>`,
    },
    {
      title: '渠道培训录制反馈摘录',
      tag: '工作',
      colorValue: 0xffe8f5e9,
      date: clock.dayInWeek(1, 5),
      content: `
        <blockquote><p>前十分钟讲得太快，后面的练习很有用。</p></blockquote>
        <blockquote><p>希望有一页能直接发给客户的说明。</p></blockquote>
        <h3>下次调整</h3>
        <ol>
          <li>开头先演示结果，再讲步骤。</li>
          <li>每段不超过八分钟。</li>
          <li>最后附上一页总结。</li>
        </ol>`,
    },
    {
      title: '最近两周睡眠、咖啡和深度工作观察',
      tag: '健康',
      colorValue: 0xffe3f2fd,
      date: clock.dayInWeek(1, 4),
      content: `
        <h2>看到的规律</h2>
        <ul>
          <li>下午三点以后喝咖啡，入睡平均晚四十分钟。</li>
          <li>睡满七小时的第二天，上午能专心工作两个多小时。</li>
          <li>午饭后散步十五分钟，比再喝一杯有效。</li>
        </ul>
        <p><strong>接下来两周：</strong>咖啡只在中午以前喝，其他都不变，看看差别。</p>`,
    },
    {
      title: '杭州出差打包与现场兜底方案',
      tag: '出行',
      colorValue: 0xffd7f0ff,
      date: clock.dayInWeek(1, 1),
      content: `
        <h2>打包</h2>
        <ul>
          <li>电脑、电源、转接头、翻页笔</li>
          <li>离线数据包和备用账号</li>
          <li>一件外套，会议室的空调总是很冷</li>
        </ul>
        <h2>现场兜底</h2>
        <ol>
          <li>投屏失败：用备用电脑，直接放到客户面前讲。</li>
          <li>没有网络：继续演示本机数据。</li>
          <li>时间被压缩：只讲第一个场景，其余发录屏。</li>
        </ol>`,
    },
  ];
}
