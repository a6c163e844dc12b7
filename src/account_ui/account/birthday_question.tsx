import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import CakeOutlined from '@mui/icons-material/CakeOutlined';
import TimelineRounded from '@mui/icons-material/TimelineRounded';
import Button from '@mui/material/Button';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import { type AccountLook, formatBirthday } from './account_rows.ts';
import styles from './birthday_question.module.css';

type BirthdayAnswer = 'select' | 'clear';

const pageTexts = {
  assistant: 'Corvi助手会根据你的年龄和人生阶段，给出更贴心的回答',
  progress: '日期详情页的「人生进度」将即刻激活',
  current: '当前设置：',
  clear: '清除生日',
};
const popoverTexts = {
  assistant: 'Corvi助手更懂你，回答更贴心',
  progress: '激活日期详情页的「人生进度」',
  current: '当前：',
  clear: '清除',
};

/** Says what the birthday is good for, and asks what to do with it. */
export function askAboutBirthday(
  presenter: Presenter,
  look: AccountLook,
  birthday: PickedDate | null,
): Promise<BirthdayAnswer | null> {
  const texts = look === 'page' ? pageTexts : popoverTexts;
  return presenter.showSharedDialog<BirthdayAnswer>(
    '设置生日',
    () => (
      <ul className={styles.lines}>
        <li>
          <AutoAwesomeOutlined />
          {texts.assistant}
        </li>
        <li>
          <TimelineRounded />
          {texts.progress}
        </li>
        {birthday && (
          <li>
            <CakeOutlined className={styles.cake} />
            {`${texts.current}${formatBirthday(birthday)}`}
          </li>
        )}
      </ul>
    ),
    {
      width: 360,
      actions: close => (
        <>
          {birthday && (
            <Button color="error" className={styles.clear} onClick={() => close('clear')}>
              {texts.clear}
            </Button>
          )}
          <Button onClick={() => close(null)}>取消</Button>
          <Button variant="contained" onClick={() => close('select')}>
            选择日期
          </Button>
        </>
      ),
    },
  );
}
