/*
 * Registers the video block with its definition and a component that is loaded on demand with the
 * other media elements.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { VideoDefinition } from './video.definition';

/**
 * Unlike the text and time questions, this entry does not set `canWait`.
 */
@NgModule({
  providers: [
    provideElement({
      name: 'Video',
      className: 'VideoDefinition',
      definition: VideoDefinition,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/media-elements').then((kinds) => kinds.VideoComponent),
      ),
      elementType: 'block',
      elementCategory: 'media',
    }),
  ],
})
export class VideoModule {}
