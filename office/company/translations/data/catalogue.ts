/** The catalogue, and the pick lists for items. */
export default `
Living|Wohnen
Sleeping|Schlafen
Working|Arbeiten
Outside|Draußen
Hall|Flur
Sofa, two seats|Sofa, zweisitzig
Coffee table|Couchtisch
TV stand|TV-Schrank
Television|Fernseher
Piano, upright|Klavier
Rug|Teppich
Floor lamp|Stehlampe
Picture|Bild
Dining table|Esstisch
Sideboard|Anrichte
Fridge freezer|Kühlschrank
Washing machine|Waschmaschine
Dishwasher|Spülmaschine
Double bed|Doppelbett
Single bed|Einzelbett
Chest of drawers|Kommode
Bedside table|Nachttisch
Office chair|Bürostuhl
Bookcase|Bücherregal
Filing cabinet|Aktenschrank
Screen|Bildschirm
Bicycle|Fahrrad
Workbench|Werkbank
Lawn mower|Rasenmäher
Garden table|Gartentisch
Plant in a pot|Topfpflanze
Book carton|Bücherkarton
Crate, blue|Box, blau
Wardrobe carton|Kleiderbox
Hanging|Kleider
Picture carton|Bilderkarton
TV carton|TV-Karton
Wrap|Folie
Mattress cover|Matratzenhülle
Cover|Hülle
Tape|Klebeband
Packing paper|Packpapier
Wooden crate|Holzkiste
Crate, hired for a week|Box, eine Woche Miete
Dolly|Möbelroller
Labels, one roll|Etiketten, eine Rolle
Bag for keyboard and mouse|Beutel für Tastatur und Maus
Loading|Beladung
Into store|Einlagerung
Out of store|Auslagerung
Disassemble|Abbauen
Assemble|Aufbauen
Packed by owner|Vom Kunden gepackt
Carrier packed|Von uns gepackt
Books|Bücher
Kitchenware|Geschirr
Glass|Glas
Clothes|Kleidung
Toys|Spielzeug
Pictures|Bilder
Papers|Akten
Front of truck|Im Lkw vorn
Middle of truck|Im Lkw mittig
Rear of truck|Im Lkw hinten
Fragile|Zerbrechlich
Valuable|Wertvoll
This side up|Diese Seite oben
Cars|Autos
Motorcycles|Motorräder
Wood|Holz
Metal|Metall
Canvas|Leinwand
Paper|Papier
Stone|Stein
Scratch|Kratzer
Dent|Delle
Chip|Abplatzer
Yellow|Gelb
`;
