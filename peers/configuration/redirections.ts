import type { DatabaseSync } from 'node:sqlite';
import type { Redirection } from '#lib/documents/server-messages';
import type { Project } from './project.ts';

/** The redirections of the projects that they lead to. */
export class Redirections {
  private readonly database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.database = database;
  }

  list({ code }: Project): Redirection[] {
    return this.read('WHERE project_code = ?', code);
  }

  /** Those for players that ask for this code, which need not be that of a project. */
  ofSimulated(code: string): Redirection[] {
    return this.read("WHERE content ->> 'simulatedProjectCode' = ?", code);
  }

  /** The redirection for a player, if there is one. */
  find(code: string, tag: string, appVersion: number): Redirection | undefined {
    return this.ofSimulated(code).find(
      ({ simulatedProjectTagName, startVersion, endVersion }) =>
        simulatedProjectTagName === tag && startVersion <= appVersion && appVersion <= endVersion,
    );
  }

  save({ code }: Project, redirection: Redirection): void {
    this.database
      .prepare(
        `INSERT INTO redirections (project_code, id, content) VALUES (?, ?, ?)
         ON CONFLICT DO UPDATE SET content = excluded.content`,
      )
      .run(code, redirection.id, JSON.stringify({ ...redirection, redirectToProjectCode: code }));
  }

  remove({ code }: Project, id: string): void {
    this.database
      .prepare('DELETE FROM redirections WHERE project_code = ? AND id = ?')
      .run(code, id);
  }

  private read(condition: string, value: string): Redirection[] {
    return this.database
      .prepare(`SELECT content FROM redirections ${condition} ORDER BY rowid`)
      .all(value)
      .map((row) => JSON.parse(String(row['content'])) as Redirection);
  }
}
