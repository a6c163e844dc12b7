import type { FileHead } from './file_head.ts';
import type { SqlitePages } from './sqlite_pages.ts';

export interface PlanPart {
  readonly type: string;
  readonly name: string;
  readonly sql: string;
  readonly rootpage: number;
}

/** How a database file is built: its tables first, then what belongs to them. */
export interface DatabasePlan {
  readonly version: number;
  /** SQLite counts each change of the parts. */
  readonly changes: number;
  readonly parts: readonly PlanPart[];
  /** The layout of the pages, as the head of the file has it. */
  readonly layout?: string;
}

/**
 * How many versions a file may be ahead of the app. A later app may have raised the version alone, and come to its end
 * before it kept the plan.
 */
const farthestAhead = 100;

/** The table in which SQLite keeps the last numbers that it gave to rows. SQLite makes it by itself. */
export const sequenceTable = 'sqlite_sequence';

/**
 * SQL that reads the plan. The answer is one value, so that whoever has a connection can ask for it. Damage may have
 * made something else of a text.
 */
export const planQuery = `SELECT json_object(
  'version', (SELECT user_version FROM pragma_user_version),
  'changes', (SELECT schema_version FROM pragma_schema_version),
  'parts', json_group_array(
    json_object('type', type || '', 'name', name || '', 'sql', sql || '', 'rootpage', rootpage)
    ORDER BY type <> 'table', name <> '${sequenceTable}', rootpage, name
  )
) FROM sqlite_master WHERE sql IS NOT NULL AND (name NOT LIKE 'sqlite!_%' ESCAPE '!' OR name = '${sequenceTable}')`;

export function readPlan(answer: unknown, { layout }: Pick<FileHead, 'layout'>): DatabasePlan {
  return { ...JSON.parse(String(answer)), layout };
}

/**
 * The plan, read without SQLite, which tells nothing of a file that was cut short, though its first page may be whole.
 * Null where that is lost, too.
 */
export function planInPages(pages: SqlitePages): DatabasePlan | null {
  const parts = [...pages.reach(1)]
    .filter(page => pages.isLeaf(page))
    .flatMap(page => pages.rowsOf(page))
    .map(({ values: [type, name, , rootpage, sql] }) => ({
      type: String(type),
      name: String(name),
      sql: String(sql ?? ''),
      rootpage: Number(rootpage),
    }))
    .filter(({ name, sql }) => sql !== '' && (!name.startsWith('sqlite_') || name === sequenceTable))
    .sort((a, b) => Number(a.type !== 'table') - Number(b.type !== 'table'));
  return parts.length > 0 ? { version: pages.version, changes: 0, parts } : null;
}

/**
 * Whether the tables are not what they were, although nobody has changed them: the file was emptied, or has a wrong letter
 * where they are described, which SQLite takes for intended. A file that somebody has put in the place of the one that the
 * plan belongs to is not damaged. `newest` is the version that the app knows.
 */
export function isPlanDamaged(own: DatabasePlan, kept: DatabasePlan, newest: number): boolean {
  if (own.parts.length === 0) return kept.parts.length > 0;
  if (own.changes !== kept.changes) return false;
  if (own.version !== kept.version) return own.version > newest + farthestAhead && kept.version <= newest;
  if (kept.layout !== own.layout) return true;
  // Two tables that begin on one page would write over each other. Triggers and views have none.
  const pages = own.parts.map(({ rootpage }) => rootpage).filter(Boolean);
  if (new Set(pages).size < pages.length) return true;
  const [found, known] = [own, kept].map(({ parts }) =>
    parts.map(({ type, name, sql }) => `${type} ${name} ${sql}`),
  ) as [string[], string[]];
  // Damage changes letters, and adds none.
  const strange = found.filter(part => !known.includes(part));
  const missing = known.filter(part => !found.includes(part));
  return missing.length > 0 && (strange.length === 0 || strange.join().length === missing.join().length);
}
