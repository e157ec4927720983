/*
 * Draws the inventory screen from two panels: the lines already recorded for the job, and the
 * catalogue from which items are added. Both are rendered at all times, and isCatalogueOpen merely
 * sets the class "adding" on their common parent. Each panel has its own search box, bound to its
 * own list. Taps are handled by the form modules, which hold the state read here.
 */
import '#styles/work/inventory.css';
import { html, nothing } from 'lit';
import { alphabet } from '#core/toolkit/lookup/alphabet';
import { button, buttonGroup, toolbar } from '#core/view/controls/commands';
import { list, searchBox } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { newItemText, selectFurniture, selectNewItem } from '#forms/inventory/adding/catalogueTap';
import { undoCommand } from '#forms/inventory/adding/undo';
import { catalogue } from '#forms/inventory/catalogue/catalogue';
import { hasLastAddedItemButtons } from '#forms/inventory/catalogue/entryRows';
import { inventoryForm } from '#forms/inventory/inventoryForm';
import { tapItem } from '#forms/inventory/list/activeLine';
import { inventoryItems } from '#forms/inventory/state/lines';
import { hasSideLists, inventoryState } from '#forms/inventory/state/screen';
import { catalogueCommands, closeCatalogueCommand, createKindCommands, mainCommands } from '#forms/inventory/toolbars';
import * as furnitureListTemplate from '#templates/inventory/furnitureListTemplate';
import * as inventoryListTemplate from '#templates/inventory/inventoryListTemplate';
import { placeList } from '#templates/inventory/inventorySideRoomListTemplate';
import { summaryBar } from '#templates/inventory/inventorySummaryTemplate';

const noItems = ['No Items', 'No Inventory Items match the current search criteria'] as const;

/**
 * The room and destination lists beside the items appear only if hasSideLists() allows it. They
 * stand outside the scrolling pane, so they do not scroll away with it.
 */
const listArea = () => html`
  <section id="inventListDiv">
    ${toolbar(mainCommands)}
    <div class="inventFind">${searchBox(inventoryItems.list)}</div>
    <div class="inventPanes">
      ${hasSideLists() ? html`<aside class="inventSide">${placeList('Room')}${placeList('Destination')}</aside>` : nothing}
      <div class="pane" id="inventoryListScroller">
        ${list('inventoryList', { rows: inventoryItems.list, template: inventoryListTemplate, onTap: tapItem, className: 'flush fixedHeaders', isProgressive: true, emptyText: noItems })}
      </div>
    </div>
  </section>`;

function newItemButton() {
  // Trimmed, so that spaces alone count as no search. For " lamp " the caption is "lamp" and a
  // double tap is allowed; for blanks the caption is empty and it is not.
  const searchText = catalogue.entries.searchText.trim();
  return button(
    { text: newItemText, caption: searchText, icon: 'plus', allowsDoubleTap: !!searchText, run: selectNewItem },
    'inventNew',
  );
}

/**
 * The undo command is copied with an empty icon, which leaves the shared command object unchanged.
 * The kind buttons are created anew on each render, and the toolbar for the last added item shows
 * only while hasLastAddedItemButtons() is true.
 */
const cataloguePanel = () => html`
  <section id="addInventDiv">
    <div class="inventBar">${toolbar(catalogueCommands)}${button(closeCatalogueCommand)}</div>
    <div class="inventFind">${searchBox(catalogue.entries)}${button({ ...undoCommand, icon: '' })}</div>
    ${buttonGroup(createKindCommands())}
    <div class="inventPanes">
      <div class="pane" id="addFurnitureScroller">
        ${newItemButton()}
        ${list('furnitureList', {
          rows: catalogue.entries,
          template: furnitureListTemplate,
          onTap: selectFurniture,
          allowsDoubleTap: true,
          className: 'flush',
          isProgressive: true,
          emptyText: 'The catalogue has nothing of this kind.',
        })}
      </div>
      ${alphabet('addAlphabet', catalogue.selectAlpha)}
    </div>
    ${hasLastAddedItemButtons() ? furnitureListTemplate.lastAddedItemToolbar() : nothing}
  </section>`;

/**
 * The summary bar is left out for asset jobs and while the catalogue is open.
 */
export default page(
  inventoryForm,
  { title: inventoryForm.title, forceTitle: true, help: 'Inventory', needsJob: true, fillsScreen: true },
  () => html`
    <div class="inventory ${inventoryState.isCatalogueOpen ? 'adding' : ''}">${listArea()}${cataloguePanel()}</div>
    ${inventoryState.isAssetJob || inventoryState.isCatalogueOpen ? nothing : summaryBar()}`,
);
