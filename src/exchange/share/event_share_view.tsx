/*
 * Draws the share page in two stages from one `EventShareViewState`: the form while `created` is
 * null, and the created share once the service has answered with one. Neither component keeps
 * state of its own: each input calls a method of the view state, and what is shown next is read
 * back from there. `submitShare` is what leads from the form to the second stage. Leaving the page
 * goes through the view state as well, which refuses it while a share is being made.
 */
import ShareOutlined from '@mui/icons-material/ShareOutlined';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import TextField from '@mui/material/TextField';
import { useCallback, useContext, useEffect } from 'react';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { ChoiceChipGroup } from '../../ui_common/rows/choice_chip_group.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { CreatedShareView } from './created_share_view.tsx';
import styles from './event_share_view.module.css';
import { EventShareViewState, validityChoices } from './event_share_view.ts';
import { eventSharerKey } from './event_sharer.ts';
import { SharedItemRow } from './shared_item_row.tsx';

/**
 * The number of days is the id itself, so a pressed chip can be handed to `chooseValidity` without
 * looking anything up. 7 gives "7天", while 0, which stands for no end, gets a word instead of
 * "0天".
 */
const validities = validityChoices.map(days => ({ id: days, label: days === 0 ? '长期' : `${days}天` }));

/** 分享日程 */
export function EventShareView() {
  const sharer = useContext(ServicesContext).get(eventSharerKey);
  const frame = usePageFrame();
  const close = useCallback(() => frame.close(), [frame]);
  // The phone layout decides more than looks here: with `isOnPhone` set, the view state asks for
  // no picture of a code after creating the share.
  const view = useViewState(EventShareViewState, { sharer, isOnPhone: usePhoneLayout(), close });
  // The arrow function passes on what `beforeLeaving` returns, and React takes that as the cleanup
  // of the effect, run when `frame` or `view` changes or the page goes away. `mayLeave` also
  // reports the exit whenever it agrees, so calling it just to look would count as leaving.
  useEffect(() => frame.beforeLeaving(async () => view.mayLeave()), [frame, view]);
  return (
    <div className={styles.page}>
      <PageHeader title={view.created ? '分享已创建' : '分享日程'}>
        {!view.created && (
          <Button disabled={view.isCreating} onClick={() => view.continueAdding()}>
            继续添加
          </Button>
        )}
      </PageHeader>
      {view.created ? <CreatedShareView view={view} share={view.created} /> : <ShareForm view={view} />}
    </div>
  );
}

/**
 * Options that one switch sets alone. `as const` keeps the names as literal types, so that
 * `options[option]` is known to be a boolean. The switch for saving stands apart in the form
 * because it sets two options at once.
 */
const switches = [
  { option: 'showLocation', title: '显示地点', subtitle: '接收方可以看到日程地点' },
  { option: 'showNotes', title: '显示备注', subtitle: '备注内容可能包含更多上下文' },
  { option: 'showOwner', title: '显示分享人', subtitle: '在分享页展示分享来源' },
] as const;

/**
 * The footer stays outside the disabled fieldset, so its buttons have to look at `isCreating`
 * themselves.
 */
function ShareForm({ view }: { readonly view: EventShareViewState }) {
  // `selected` is a getter that filters `offered` anew, but it yields the same objects, which is
  // why `selected.includes(shared)` below can compare by identity.
  const { options, offered, selected, isCreating, failure } = view;
  // With a single item there is nothing to tick: the spread below then adds neither `isChosen` nor
  // `onToggle`, and the row is drawn as chosen. With three items of which two are ticked, the note
  // reads "2/3".
  const hasChoice = offered.length > 1;
  return (
    <>
      <div className={styles.content}>
        <fieldset className={styles.fields} disabled={isCreating}>
          <TextField
            fullWidth
            label="分享标题"
            value={view.title}
            onChange={event => view.typeTitle(event.target.value)}
          />
          <div className={styles.validity}>
            有效期
            <ChoiceChipGroup
              label="有效期"
              items={validities}
              value={view.validityDays}
              onChange={days => view.chooseValidity(days)}
            />
          </div>
          <SettingsGroup title="已选日程" note={hasChoice ? `${selected.length}/${offered.length}` : ''}>
            {offered.map(shared => (
              <SharedItemRow
                key={shared.item.id}
                shared={shared}
                options={options}
                {...(hasChoice && {
                  isChosen: selected.includes(shared),
                  // Changes the basket, not the list: an unticked item leaves the basket but stays
                  // in `offered`, so it can be ticked again. A title that nobody has typed follows
                  // the first item still selected.
                  onToggle: () => view.toggle(shared),
                })}
              />
            ))}
          </SettingsGroup>
          <SettingsGroup title="公开内容">
            {switches.map(({ option, ...texts }) => (
              <SettingsSwitchRow
                key={option}
                {...texts}
                value={options[option]}
                onChange={value => view.choose({ [option]: value })}
              />
            ))}
          </SettingsGroup>
          <SettingsGroup title="接收方操作">
            {/* One switch for both: the page of a share has one file for all calendars. */}
            <SettingsSwitchRow
              title="允许添加到日历"
              subtitle="接收方可以把日程保存到自己的日历"
              value={options.allowSave}
              onChange={value => view.choose({ allowSave: value, allowIcs: value })}
            />
          </SettingsGroup>
        </fieldset>
      </div>
      <footer className={styles.footer}>
        {failure !== null && (
          <p role="alert" className={styles.failure}>
            {failure}
          </p>
        )}
        {selected.length === 0 && <p className={styles.hint}>选择要分享的日程后创建分享页</p>}
        <span className={styles.count}>{selected.length} 个日程</span>
        <Button disabled={isCreating} onClick={() => view.cancelShareSelection()}>
          取消分享
        </Button>
        <SaveButton
          saving={isCreating}
          disabled={selected.length === 0}
          startIcon={isCreating ? <CircularProgress size={16} color="inherit" /> : <ShareOutlined />}
          onClick={() => view.submitShare()}
        >
          {isCreating ? '创建中' : '创建分享'}
        </SaveButton>
      </footer>
    </>
  );
}
