/*
 * Builds the services for one database and one projects folder, and wires them so that they share
 * instances: the same ProjectFiles serves Projects, Assets and ConfigurationVersions, for example.
 * Those that others depend on are built first.
 */
import type { DatabaseSync } from 'node:sqlite';
import { Assets } from './assets.ts';
import { CodeVersions } from './code-versions.ts';
import { Commits } from './commits.ts';
import { DeviceLog } from './device-log.ts';
import { GitTags } from './git-tags.ts';
import { LiveSlots } from './live-slots.ts';
import { ProjectFiles } from './project-files.ts';
import { Projects } from './projects.ts';
import { Pushes } from './pushes.ts';
import { Redirections } from './redirections.ts';
import { SavedVersions } from './saved-versions.ts';
import { Tags } from './tags.ts';
import { TestRuns } from './test-runs.ts';
import { ConfigurationVersions } from './versions.ts';

/** What the requests of the configuration server work with. */
export type ConfigurationServices = ReturnType<typeof createConfigurationServices>;

/**
 * The return type is left to inference, because ConfigurationServices is derived from it. A
 * service added to the returned object thus joins that type by itself.
 */
export function createConfigurationServices(database: DatabaseSync, projectsFolder: string) {
  const files = new ProjectFiles(projectsFolder);
  // The Commits are not among the returned services. Requests reach them through the Project that
  // `find` answers.
  const projects = new Projects(database, files, new Commits(database));
  const tags = new Tags(database);
  const redirections = new Redirections(database);
  const codeVersions = new CodeVersions(database);
  const gitTags = new GitTags(database);
  const liveSlots = new LiveSlots(database);
  const savedVersions = new SavedVersions(database, gitTags);
  // TestRuns keeps its builds in memory, so the launch and the later questions about it must go to
  // this same instance.
  return {
    files,
    projects,
    tags,
    redirections,
    codeVersions,
    gitTags,
    savedVersions,
    liveSlots,
    pushes: new Pushes(database, savedVersions),
    assets: new Assets(database, files),
    testRuns: new TestRuns(),
    deviceLog: new DeviceLog(database),
    versions: new ConfigurationVersions({
      files,
      projects,
      liveSlots,
      tags,
      redirections,
      codeVersions,
    }),
  };
}
