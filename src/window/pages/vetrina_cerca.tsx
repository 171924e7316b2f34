import { byToken, l, PagedList, PagedRows, ProductsPage, readProduct, SearchBar, state } from 'app'

/** The products of a shop window in which the customer's words were found. */
export default class VetrinaCerca extends ProductsPage<'query' | 'vetrina'> {
  list = this.kept('found', () => {
    const { query = '', vetrina } = this.request
    return new PagedList('vetrina.php', {
      item: readProduct,
      fields: { tipo: 'cerca', cerca: query, vetrina },
      paging: { ...byToken('prodotti', null), endsEmpty: true },
    })
  })

  protected shopId() {
    return this.request.vetrina
  }

  /** Back leads to the shop window, however often she has looked for something else. */
  searchAgain(text: string) {
    return this.search(text, { replaces: state.CRONOLOGIA.at(-1) })
  }

  override briciola_extension() {
    const { query } = this.request
    return <SearchBar key={query} hint={this.shop?.cerca} text={query} onSearch={this.searchAgain} />
  }

  content() {
    return (
      this.shop && (
        <div class="shop-window">
          <PagedRows
            list={this.list}
            row={this.row}
            empty={state.GRUPPO?.mess_nessun_contenuto || l.no_products_found}
          />
        </div>
      )
    )
  }
}
