/*
 * Holds eight short example notes as plain data, together with the shape that the other lists of
 * example notes share. A call builds the list anew from the clock it is given, so that days such
 * as two days ago or 120 days ahead follow the day of the seeding. seedDemoNotes puts these before
 * the planning notes and those of the two weeks, and numbers all of them by their place. The notes
 * here therefore get the ids -1 to -8, and one more or one less here would shift the ids of all
 * that follow.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import type { Note } from '../../notes/store/note.ts';
import type { DemoSeedClock } from '../demo_seed_clock.ts';

/**
 * What an example states for itself. The id and the times are added when it is stored. The content
 * is HTML without the title, which noteOf puts before it as a heading; line breaks and the spaces
 * around them are dropped there, so words must not be parted by a line break alone.
 */
export interface ExampleNote extends Pick<Note, 'title' | 'tag' | 'colorValue' | 'content'> {
  readonly isStar?: boolean;
  /**
   * Only a wish: the note is stored as locked only if canLock agrees.
   */
  readonly isLock?: boolean;
  /**
   * Without it the note gets no year, month or day.
   */
  readonly date?: DateTime;
}

export function everydayNotes(clock: DemoSeedClock): readonly ExampleNote[] {
  // The order is part of the data. The shopping list is fourth, so its id is -4, and a stored note
  // is compared with the example of the same number.
  return [
    {
      title: '产品周会纪要',
      tag: '工作',
      colorValue: 0xfffff3cd,
      date: clock.daysFromToday(-2),
      content: `
        <h2>本周结论</h2>
        <ul>
          <li>桌面端演示版本按原计划发布，<strong>不再加新功能</strong>。</li>
          <li>新手引导从五步减到三步，先讲日历，再讲待办和便签。</li>
          <li>搜索结果要能看出是哪一年的事情。</li>
        </ul>
        <h3>待跟进</h3>
        <ol>
          <li>小周：周四前给出新引导的文案。</li>
          <li>阿林：整理十条最常见的用户反馈。</li>
          <li>我：和销售确认演示要用的场景。</li>
        </ol>`,
    },
    {
      title: '日本旅行清单',
      tag: '出行',
      colorValue: 0xffd6f5ff,
      date: clock.daysFromToday(120),
      content: `
        <h2>出发前</h2>
        <ul>
          <li>护照有效期、签证和保险单各存一份照片</li>
          <li>订好京都的两晚旅馆，确认可以寄存行李</li>
          <li>换少量现金，交通卡到机场再买</li>
        </ul>
        <h2>想去的地方</h2>
        <ul>
          <li>清晨的伏见稻荷，<em>七点前人最少</em></li>
          <li>奈良公园，给孩子带一件备用外套</li>
          <li>镰仓海边的电车</li>
        </ul>
        <p>每天只排两件事，剩下的时间留给走路和吃饭。</p>`,
    },
    {
      title: '阅读摘录',
      tag: '阅读',
      colorValue: 0xfff3e5f5,
      content: `
        <blockquote><p>先把结论说出来，别人才知道后面的材料该往哪里放。</p></blockquote>
        <p>写周报时总想按时间顺序交代，其实读的人只关心现在怎样、接下来要他做什么。</p>
        <p><strong>下次试试：</strong>第一句写结论，第二句写需要谁决定什么，其余都放到后面。</p>`,
    },
    {
      title: '家庭采购清单',
      tag: '家庭',
      colorValue: 0xfffff8e1,
      date: clock.daysFromToday(2),
      content: `
        <h2>周末采购</h2>
        <ul>
          <li>牛奶 2 箱</li>
          <li>鸡蛋 1 盘</li>
          <li>蓝莓、香蕉、猕猴桃</li>
          <li>儿童牙膏和替换牙刷</li>
          <li>第二天早餐用的吐司、芝士片和酸奶</li>
        </ul>
        <p>如果时间够，顺带买一束向日葵放在餐桌上。</p>`,
    },
    {
      title: '年度目标拆解',
      tag: '规划',
      colorValue: 0xffe8f5e9,
      isStar: true,
      content: `
        <h2>今年只做三件事</h2>
        <ol>
          <li><strong>身体：</strong>每周运动三次，体重不是目标，精神才是。</li>
          <li><strong>工作：</strong>带出一个能独立负责发布的小组。</li>
          <li><strong>家庭：</strong>每个月有一个完全不看手机的周末。</li>
        </ol>
        <h3>怎么检查</h3>
        <p>每月最后一个周日花二十分钟回看：做到了什么，下个月少做什么。</p>`,
    },
    {
      title: '孩子成长观察',
      isLock: true,
      tag: '亲子',
      colorValue: 0xffffebee,
      content: `
        <h3>最近的变化</h3>
        <ul>
          <li>会主动说“我想再试一次”，不再一输就走开。</li>
          <li>睡前能自己收好第二天的书包。</li>
          <li>对昆虫很着迷，问了很多关于蚂蚁的问题。</li>
        </ul>
        <p>少评价结果，多描述看到的努力。<em>“你刚才把每一块都比了一遍”</em>比“真聪明”有用。</p>`,
    },
    {
      title: '投资备忘',
      isLock: true,
      tag: '财务',
      colorValue: 0xffe0f2f1,
      date: clock.daysFromToday(10),
      content: `
        <h2>原则</h2>
        <ul>
          <li>半年内要用的钱不进市场。</li>
          <li>每月固定日期定投，不看当天涨跌。</li>
          <li>单一品种不超过总额的两成。</li>
        </ul>
        <p>下次检查时只回答一个问题：<strong>当初买入的理由还在吗？</strong></p>`,
    },
    {
      title: '健身周报',
      tag: '健康',
      colorValue: 0xffe3f2fd,
      content: `
        <h3>完成</h3>
        <ul>
          <li>晨跑两次，共 10 公里，心率比上周低一些</li>
          <li>游泳一次，40 分钟</li>
          <li>核心训练三组</li>
        </ul>
        <h3>感受</h3>
        <p>周三睡得太晚，周四的跑步明显吃力。下周把训练挪到睡得好的日子。</p>`,
    },
  ];
}
