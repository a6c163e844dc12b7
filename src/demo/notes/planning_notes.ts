/*
 * Holds seven example notes with long titles and several sections of text, which show how the app
 * copes with more than a few lines. Those with a day lie between 6 and 31 days after the seeding,
 * so some fall beyond the two weeks that the other examples fill. The clock is the only input, and
 * nothing is stored here: seedDemoNotes adds ids, times and the heading, and decides about the
 * locks. As these notes follow the eight everyday ones, they get the ids -9 to -15, and a change
 * in their number would also shift the notes of the two weeks.
 */
import type { DemoSeedClock } from '../demo_seed_clock.ts';
import type { ExampleNote } from './everyday_notes.ts';

/** Notes with long titles and texts. */
export function planningNotes(clock: DemoSeedClock): readonly ExampleNote[] {
  // The distances count from the day of the seeding, not from the day on which the demo is opened.
  // While the examples stay in place, the note set 6 days ahead comes closer: five days later it
  // is one day ahead. Once the two weeks are over, the list is built again with a new clock, and
  // the notes that the user has not changed are stored again under the same ids with their new
  // days. The note without a date stays without one. Titles are put into the heading as they are,
  // so characters that mean something in HTML would act as markup there.
  return [
    {
      title: '重点客户桌面端演示版本发布前风险复盘与一线销售话术备忘',
      tag: '工作',
      colorValue: 0xffffecb3,
      isStar: true,
      date: clock.daysFromToday(11),
      content: `
        <h2>三个最可能出问题的地方</h2>
        <ol>
          <li><strong>会场网络：</strong>全程按没有网络准备，所有示例都放在本机。</li>
          <li><strong>投屏比例：</strong>提前在 1080p 和 4K 上各看一遍字号。</li>
          <li><strong>临时提问：</strong>不现场承诺日期，记下来，当天晚上书面回复。</li>
        </ol>
        <h2>一线怎么说</h2>
        <ul>
          <li>先问客户现在怎么排日程，再打开对应的页面。</li>
          <li>一次只演示一个场景，停下来让客户自己点一点。</li>
          <li>不和别的产品比较，只讲客户少做了哪几步。</li>
        </ul>
        <blockquote><p>客户记住的不是功能，而是“这件事以后不用我操心了”。</p></blockquote>
        <h3>发布前一天</h3>
        <p>下午五点之后不再改动，留出一个完整的晚上做彩排和休息。</p>`,
    },
    {
      title: '杭州出差三天行程拆分、酒店交通、客户会面重点与需要避开的坑',
      tag: '出行',
      colorValue: 0xffd7f0ff,
      date: clock.daysFromToday(31),
      content: `
        <h2>行程</h2>
        <ol>
          <li><strong>第一天：</strong>上午高铁，下午到酒店附近的会议室调试设备。</li>
          <li><strong>第二天：</strong>上午客户演示，下午分组讨论，晚上不安排应酬。</li>
          <li><strong>第三天：</strong>上午确认后续计划，午饭后返程。</li>
        </ol>
        <h2>酒店和交通</h2>
        <p>住在客户公司步行十五分钟以内的地方。早高峰不打车，地铁更准时。</p>
        <h2>需要避开的坑</h2>
        <ul>
          <li>西湖边周末堵车，返程至少提前两个小时出发。</li>
          <li>会议室只有一个插座，带上接线板。</li>
          <li>发票抬头提前发给前台。</li>
        </ul>`,
    },
    {
      title: '2026 上半年家庭财务盘点、保险续保与教育金准备清单',
      isLock: true,
      tag: '财务',
      colorValue: 0xffe0f2f1,
      date: clock.daysFromToday(6),
      content: `
        <h2>盘点</h2>
        <ul>
          <li>固定支出：房贷、保险、托班、通信</li>
          <li>可以减少的：重复的会员、很少用的健身卡</li>
          <li>应急金保持在六个月的支出</li>
        </ul>
        <h2>保险续保</h2>
        <ol>
          <li>核对受益人和联系电话。</li>
          <li>比较今年和去年的免赔额。</li>
          <li>续保后把电子保单放进家庭文件夹。</li>
        </ol>
        <h3>教育金</h3>
        <p>每月自动转入，<em>不因为某个月紧张就停</em>，可以少，但不断。</p>`,
    },
    {
      title: '给未来三个月自己的节奏说明书：工作、健身、陪伴和睡眠如何同时不过载',
      tag: '规划',
      colorValue: 0xffe8f5e9,
      isStar: true,
      content: `
        <h2>底线</h2>
        <ul>
          <li>十一点半之前躺下，一周最多破例一次。</li>
          <li>晚饭到孩子睡觉之间不处理工作消息。</li>
        </ul>
        <h2>一周的样子</h2>
        <ol>
          <li>周一、周三上午留给需要安静的工作。</li>
          <li>周二、周四、周六早上运动，时间到了就停。</li>
          <li>周五下午只收尾，不开新题。</li>
          <li>周日晚上用十五分钟看下一周。</li>
        </ol>
        <h2>过载的信号</h2>
        <p>连续两天靠咖啡撑到下午，或者对家人说话变快。出现任何一个，<strong>先取消一件事</strong>，再想办法。</p>
        <blockquote><p>节奏不是把事情排满，而是知道哪些可以不做。</p></blockquote>`,
    },
    {
      title: '孩子自然科学兴趣培养观察记录与下阶段阅读计划',
      tag: '亲子',
      colorValue: 0xffffebee,
      date: clock.daysFromToday(15),
      content: `
        <h2>观察</h2>
        <p>对“为什么”比对“是什么”更有兴趣。种豆子的时候每天画一张图，坚持了两个星期。</p>
        <h2>下阶段的书</h2>
        <ul>
          <li>一本讲昆虫的图鉴，配合周末去公园</li>
          <li>一本讲星空的绘本，配合晴天的晚上</li>
          <li>一本可以动手做的小实验</li>
        </ul>
        <h3>原则</h3>
        <ol>
          <li>先玩，再讲道理。</li>
          <li>不知道的时候就说不知道，一起去查。</li>
          <li>每次不超过二十分钟。</li>
        </ol>`,
    },
    {
      title: '四月阅读会长文分享草稿：为什么结构化表达能显著降低跨团队协作成本',
      tag: '阅读',
      colorValue: 0xfff3e5f5,
      date: clock.daysFromToday(28),
      content: `
        <h2>开场</h2>
        <p>一封没有结论的邮件，会让十个人各自猜一遍。写的人省下五分钟，读的人一共多花一个小时。</p>
        <h2>三个观点</h2>
        <ol>
          <li><strong>结论在前：</strong>让对方决定要不要往下读。</li>
          <li><strong>分组不超过四项：</strong>再多就没有人记得住。</li>
          <li><strong>事实和判断分开：</strong>争论的往往只是后者。</li>
        </ol>
        <h2>例子</h2>
        <blockquote><p>“接口有点问题”和“登录接口从十点起有两成请求失败，需要你在十二点前决定是否回退”。</p></blockquote>
        <h3>留给大家的问题</h3>
        <p>你最近一次被误解，是因为对方没有认真听，还是因为重点放在了最后？</p>`,
    },
    {
      title: '年度体检异常项追踪说明与后续复查计划',
      isLock: true,
      tag: '健康',
      colorValue: 0xffe3f2fd,
      date: clock.daysFromToday(25),
      content: `
        <h2>需要复查</h2>
        <ul>
          <li>尿酸略高：三个月后复查，期间多喝水、少喝汤</li>
          <li>视力下降：配镜前先做散瞳检查</li>
          <li>颈椎生理曲度变直：每小时起来活动一次</li>
        </ul>
        <h2>复查当天</h2>
        <ol>
          <li>空腹，带上去年和今年的报告。</li>
          <li>把想问的三个问题写在纸上。</li>
        </ol>
        <p><em>报告只说明当天的情况，怎么处理以医生的意见为准。</em></p>`,
    },
  ];
}
