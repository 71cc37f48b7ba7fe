// What most pages show travels in one file.
export { CollectionContainerComponent } from '#variant/elements/collection-container/collection-container.component';
export { GridContainerComponent } from '#variant/elements/grid-container/grid-container.component';
export { GroupContainerComponent } from '#variant/elements/group-container/group-container.component';
export { ListBasicComponent } from '#variant/elements/list-basic/list-basic.component';
export { OverlayContainerComponent } from '#variant/elements/overlay-container/overlay-container.component';
export { PictureComponent } from '#variant/elements/picture/picture.component';
