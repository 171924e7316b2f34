/*
 * Draws the pages of a shop window as tabs, each with a paged list of its own. `prepare` makes the
 * lists from the shop's pages and gives the tabs their elements; the search bar then carries the
 * titles and `content` the panels. Lists and tabs are both kept, and match by index.
 */
import {
  byToken,
  ecommerce_check_orario,
  PagedList,
  PagedRows,
  ProductsPage,
  readProduct,
  SearchBar,
  type ShopWindow,
  setupTabs,
} from 'app'

/** A shop window: its products stand in tabs, each of which is read when it is first looked at. */
export default class Vetrina extends ProductsPage<'id'> {
  tabs = this.kept('tabs', setupTabs)

  protected shopId() {
    return this.request.id
  }

  protected override prepare({ pagine: pages }: ShopWindow) {
    // Who only comes back knows it already.
    if (!this.requestObject.isReturning) ecommerce_check_orario()
    const lists = this.kept('lists', () =>
      pages.map(
        ({ id }, index) =>
          new PagedList('vetrina.php', {
            item: readProduct,
            fields: { tipo: 'pagina', pagina: id },
            paging: { ...byToken('prodotti', index ? '1' : null), endsEmpty: true },
          }),
      ),
    )
    const elements = pages.map(({ titolo }, index) => ({
      title: titolo,
      // A tab neither active nor answered yet draws only a loader. Once its list has an answer, it
      // stays drawn when she moves on.
      content: () =>
        lists[index].answer || this.tabs.activeTab === index ? (
          <PagedRows list={lists[index]} row={this.row} />
        ) : (
          <div class="preloader ware-wait" />
        ),
    }))
    // Without pages a single untitled tab remains, which says that there is nothing.
    this.tabs.init(elements.length ? elements : [{ title: '' }])
  }

  override briciola_extension() {
    return (
      !!this.shop?.pagine.length && (
        <SearchBar key="window" hint={this.shop.cerca} onSearch={this.search}>
          {this.tabs.header}
        </SearchBar>
      )
    )
  }

  content() {
    return this.shop && this.tabs.content({ class: 'shop-window' })
  }
}
