import type { SvgIconComponent } from '@mui/icons-material';
import type { Services } from '../../app_state/services.ts';
import { IconTile } from '../cards/icon_tile.tsx';
import { presenterKey } from '../dialogs/presenter.ts';
import type { Anchor } from '../menus/menu_place.ts';
import { RowButton } from '../rows/row_button.tsx';
import styles from './choose_skill.module.css';

/** Something that the assistant does with what is open. */
export interface OfferedSkill {
  readonly label: string;
  readonly description: string;
  readonly icon: SvgIconComponent;
  readonly color: string;
}

/** Lets the user choose a skill in a menu. Null when they want none of them. */
export function chooseSkill<Skill extends OfferedSkill>(
  services: Services,
  skills: readonly Skill[],
  anchor: Anchor,
): Promise<Skill | null> {
  return services.get(presenterKey).showAdaptiveFormSheet<Skill>(
    'Corvi助手',
    close => (
      <ul className={styles.skills}>
        {skills.map(skill => (
          <li key={skill.label}>
            <IconTile icon={skill.icon} color={skill.color} size={38} iconSize={20} />
            <RowButton onClick={() => close(skill)}>
              <strong>{skill.label}</strong>
              <small>{skill.description}</small>
            </RowButton>
          </li>
        ))}
      </ul>
    ),
    { anchor, maxWidth: 340 },
  );
}
